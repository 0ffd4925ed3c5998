export { Reports as default } from '@/leads/money/Reports'
