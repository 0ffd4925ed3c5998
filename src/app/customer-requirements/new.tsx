export { NewRequirement as default } from '@/consumer/account/NewRequirement'
