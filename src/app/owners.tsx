export { Owners as default } from '@/inventory/rentals/Owners'
