export { InspectionEditor as default } from '@/inventory/rentals/InspectionEditor'
