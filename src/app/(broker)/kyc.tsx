export { BrokerKycTab as default } from '@/field/kyc/BrokerKycTab'
