import type { SharedItem } from './sharedContent'

let shared: SharedItem[] = []

/** For tests: simulates another app sharing these items. */
export const shareFromOtherApp = (...items: SharedItem[]) => {
  shared = items
}
export const sharedItems = (): SharedItem[] => shared
export const clearSharedItems = (): void => shareFromOtherApp()
export const onShare = (_listener: () => void) => () => {}
export const appPackage = 'app.quorvane.mobile'
