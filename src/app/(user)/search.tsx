export { SearchScreen as default } from '@/consumer/search/SearchScreen'
