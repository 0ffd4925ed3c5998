export { PublicationQueue as default } from '@/inventory/publication/PublicationQueue'
