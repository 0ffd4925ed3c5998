export { WaThread as default } from '@/messaging/thread/WaThread'
