export { HandleShare as default } from '@/capture/share/HandleShare'
