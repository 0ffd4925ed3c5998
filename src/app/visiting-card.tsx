export { VisitingCard as default } from '@/firm/team/VisitingCard'
