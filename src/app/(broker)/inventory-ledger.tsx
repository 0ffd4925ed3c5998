export { InventoryLedger as default } from '@/inventory/ledger/InventoryLedger'
