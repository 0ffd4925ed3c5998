export { MyVisits as default } from '@/consumer/account/MyVisits'
