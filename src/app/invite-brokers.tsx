export { InviteBrokers as default } from '@/firm/team/InviteBrokers'
