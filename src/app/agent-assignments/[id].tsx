export { AgentAssignmentsRoute as default } from '@/firm/home/AgentAssignmentDetails'
