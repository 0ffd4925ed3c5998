export { Profile as default } from '@/consumer/account/Profile'
