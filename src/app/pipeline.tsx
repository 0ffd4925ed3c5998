export { Pipeline as default } from '@/leads/pipeline/Pipeline'
