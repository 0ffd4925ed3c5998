export { Campaigns as default } from '@/messaging/campaigns/Campaigns'
