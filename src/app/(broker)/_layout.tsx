export { BrokerTabs as default } from '@/shell/BrokerTabs'
