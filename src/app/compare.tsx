export { Compare as default } from '@/shell/redirects'
