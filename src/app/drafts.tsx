export { Drafts as default } from '@/capture/drafts/Drafts'
