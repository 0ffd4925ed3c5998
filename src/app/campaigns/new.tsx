export { CampaignEditor as default } from '@/messaging/campaigns/CampaignEditor'
