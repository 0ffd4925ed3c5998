export { PostProperty as default } from '@/consumer/posting/PostProperty'
