export { TimeLogging as default } from '@/field/timeLogging/TimeLogging'
