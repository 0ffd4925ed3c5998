export { OwnerProperties as default } from '@/inventory/portal/OwnerProperties'
