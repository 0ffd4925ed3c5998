export { BrokerMicrosite as default } from '@/consumer/places/BrokerMicrosite'
