export { BrokerOnboarding as default } from '@/firm/onboarding/BrokerOnboarding'
