export { UserTabs as default } from '@/shell/UserTabs'
