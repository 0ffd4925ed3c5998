export { InventoryListings as default } from '@/inventory/listings/InventoryListings'
