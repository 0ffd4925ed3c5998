export { CustomerOverview as default } from '@/firm/home/CustomerOverview'
