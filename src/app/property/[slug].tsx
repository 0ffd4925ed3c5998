export { Property as default } from '@/consumer/property/PropertyScreen'
