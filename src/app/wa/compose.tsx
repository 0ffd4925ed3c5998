export { ComposeLead as default } from '@/messaging/ComposeLead'
