export { Deals as default } from '@/leads/money/Deals'
