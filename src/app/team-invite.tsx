export { TeamInvite as default } from '@/firm/team/TeamInvite'
