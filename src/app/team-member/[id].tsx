export { TeamMemberPage as default } from '@/firm/team/TeamMemberPage'
