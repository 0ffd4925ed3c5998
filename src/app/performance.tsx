export { PerformanceScreen as default } from '@/firm/home/PerformanceScreen'
