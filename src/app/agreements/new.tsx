export { NewAgreement as default } from '@/leads/money/NewAgreement'
