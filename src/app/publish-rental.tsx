export { PublishRental as default } from '@/inventory/publication/PublishRental'
