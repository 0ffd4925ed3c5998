export { Requirements as default } from '@/consumer/account/Requirements'
