export { MyListings as default } from '@/consumer/posting/MyListings'
