export { AdminScreen as default } from '@/firm/moderation/AdminScreen'
