export { PropertyDetail as default } from '@/inventory/record/PropertyDetail'
