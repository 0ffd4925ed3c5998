export { ConnectApproval as default } from '@/firm/settings/ConnectApproval'
