export { Capture as default } from '@/capture/workspace/Capture'
