export { ProductTools as default } from '@/firm/tools/ProductTools'
