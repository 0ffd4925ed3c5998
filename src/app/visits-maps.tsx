export { PropertyMaps as default } from '@/leads/visits/PropertyMaps'
