import type { SharedItem } from './sharedContent'

const PLACE = 'quorvane-shared'

/** No app shares into a browser: whoever tries it out puts the items into the session's storage. */
export const sharedItems = (): SharedItem[] => JSON.parse(sessionStorage.getItem(PLACE) ?? '[]')
export const clearSharedItems = (): void => sessionStorage.removeItem(PLACE)
export const onShare = (_listener: () => void) => () => {}
export const appPackage = 'app.quorvane.mobile'
