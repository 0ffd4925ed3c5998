export { PrivacyScreen as default } from '@/firm/privacy/PrivacyScreen'
