export { Saved as default } from '@/consumer/account/Saved'
