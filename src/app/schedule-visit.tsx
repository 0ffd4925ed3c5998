export { ScheduleVisit as default } from '@/leads/visits/ScheduleVisit'
