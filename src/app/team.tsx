export { Team as default } from '@/firm/team/Team'
