export { Connectors as default } from '@/firm/connectors/Connectors'
