export { Analytics as default } from '@/leads/analytics/Analytics'
