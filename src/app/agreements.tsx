export { AgreementsScreen as default } from '@/leads/money/AgreementsScreen'
