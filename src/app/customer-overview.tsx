export { UnbuiltPage as default } from '@/shell/UnbuiltPage'
