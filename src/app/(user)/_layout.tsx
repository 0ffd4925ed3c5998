export { UserTabs as default } from '@/consumer/UserTabs'
