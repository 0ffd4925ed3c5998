export { Invite as default } from '@/firm/team/Invite'
