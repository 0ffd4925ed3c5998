export { Automations as default } from '@/messaging/automations/Automations'
