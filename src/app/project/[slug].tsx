export { ProjectScreen as default } from '@/consumer/places/ProjectScreen'
