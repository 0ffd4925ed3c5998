export { TeamPermissions as default } from '@/firm/team/TeamPermissions'
