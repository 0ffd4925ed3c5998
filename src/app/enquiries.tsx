export { Enquiries as default } from '@/consumer/account/Enquiries'
