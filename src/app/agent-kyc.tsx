export { AgentKycScreen as default } from '@/field/kyc/AgentKycScreen'
