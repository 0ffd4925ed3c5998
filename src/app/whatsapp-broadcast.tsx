export { WhatsAppBroadcast as default } from '@/messaging/broadcast/WhatsAppBroadcast'
