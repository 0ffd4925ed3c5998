export { Feedback as default } from '@/firm/feedback/Feedback'
