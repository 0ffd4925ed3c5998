export { Locality as default } from '@/consumer/places/LocalityScreen'
