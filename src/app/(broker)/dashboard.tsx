export { Today as default } from '@/firm/home/Today'
