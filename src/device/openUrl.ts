import { Linking } from 'react-native'
import { parseUrl } from '@/domain'
import { openBrowserTab } from './browserTab'
import { untilForeground } from './foreground'
import { webOrigin } from './settings'

/**
 * Hands an address to whichever app the phone has for it. A page of our own site opens over the app: closing it leads
 * back.
 */
export async function openUrl(url: string): Promise<void> {
  const isOurs = parseUrl(url)?.origin === parseUrl(webOrigin)?.origin
  await untilForeground()
  await (isOurs ? openBrowserTab(url) : Linking.openURL(url)).catch(() => {
    throw new Error('No app is available to open this link.')
  })
}

/** The system's settings of this app. */
export const openSettings = (): Promise<void> => Linking.openSettings()
