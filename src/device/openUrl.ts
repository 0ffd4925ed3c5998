import { Linking } from 'react-native'
import { parseUrl } from '@/domain'
import { openBrowserTab } from './browserTab'
import { webOrigin } from './settings'

/**
 * Hands an address to whichever app the phone has for it. A page of our own site opens over the app: closing it leads
 * back.
 */
export async function openUrl(url: string): Promise<void> {
  if (parseUrl(url)?.origin === parseUrl(webOrigin)?.origin) return openBrowserTab(url)
  await Linking.openURL(url)
}

/** The system's settings of this app. */
export const openSettings = (): Promise<void> => Linking.openSettings()
