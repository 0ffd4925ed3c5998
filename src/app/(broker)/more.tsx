export { More as default } from '@/shell/redirects'
