export { AddLead as default } from '@/leads/add/AddLead'
