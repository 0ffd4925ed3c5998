export { DataConsent as default } from '@/firm/privacy/DataConsent'
