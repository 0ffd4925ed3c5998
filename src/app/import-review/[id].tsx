export { ImportReview as default } from '@/capture/review/ImportReview'
