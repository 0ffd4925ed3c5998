export { ListingScanner as default } from '@/capture/listingBook/ListingScanner'
