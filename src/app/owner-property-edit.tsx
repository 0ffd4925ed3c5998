export { OwnerPropertyEditor as default } from '@/inventory/InventoryEditorForm'
