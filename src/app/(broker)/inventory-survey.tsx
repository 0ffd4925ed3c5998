export { InventorySurvey as default } from '@/inventory/Inventory'
