export { Requirements as default } from '@/leads/requirements/Requirements'
