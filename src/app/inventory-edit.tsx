export { InventoryEditor as default } from '@/inventory/InventoryEditorForm'
