export { DirectoryRedirect as default } from '@/shell/redirects'
