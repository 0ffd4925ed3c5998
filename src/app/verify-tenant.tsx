export { DisabledScreen as default } from '@/shell/redirects'
