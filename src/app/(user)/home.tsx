export { HomeScreen as default } from '@/consumer/home/HomeScreen'
