export { RequirementEditor as default } from '@/leads/requirements/RequirementEditor'
