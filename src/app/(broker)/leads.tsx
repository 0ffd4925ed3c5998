export { Leads as default } from '@/leads/list/Leads'
