export { Records as default } from '@/firm/home/Records'
