export { LeadSharePhotos as default } from '@/leads/photos/LeadSharePhotos'
