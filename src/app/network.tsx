export { Network as default } from '@/firm/network/Network'
