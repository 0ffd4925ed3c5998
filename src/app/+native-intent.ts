import '@/device/webLinks'
import { normalizeNativeIntent } from '@/domain'

export const redirectSystemPath = ({ path }: { path: string }) => normalizeNativeIntent(path)
