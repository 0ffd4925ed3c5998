export { Scanner as default } from '@/capture/workspace/Capture'
