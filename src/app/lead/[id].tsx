export { LeadDetail as default } from '@/leads/lead/LeadDetail'
