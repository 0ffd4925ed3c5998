export { CampaignDetail as default } from '@/messaging/campaigns/CampaignDetail'
