export { Invoices as default } from '@/leads/money/Invoices'
