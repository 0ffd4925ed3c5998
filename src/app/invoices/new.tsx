export { NewInvoice as default } from '@/leads/money/NewInvoice'
