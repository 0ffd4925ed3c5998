export { BrokerSettings as default } from '@/firm/settings/BrokerSettings'
