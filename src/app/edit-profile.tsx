export { EditProfile as default } from '@/firm/account/EditProfile'
