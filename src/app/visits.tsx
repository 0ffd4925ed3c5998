export { Visits as default } from '@/leads/visits/Visits'
