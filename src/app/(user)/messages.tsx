export { Messages as default } from '@/consumer/account/Messages'
