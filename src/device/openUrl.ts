import { Linking } from 'react-native'
import { parseUrl } from '@/domain'
import { openBrowserTab } from './browserTab'
import { untilForeground } from './foreground'
import { webOrigin } from './settings'

/**
 * Hands an address to whichever app the phone has for it. A page of our own site opens over the app: closing it leads
 * back. True where it has to be pressed for once more: Safari opens no page that the server had to make first.
 */
export async function openUrl(url: string): Promise<boolean> {
  const isOurs = parseUrl(url)?.origin === parseUrl(webOrigin)?.origin
  await untilForeground()
  await (isOurs ? openBrowserTab(url) : Linking.openURL(url)).catch(() => {
    throw new Error('No app is available to open this link.')
  })
  return false
}

/** The system's settings of this app. */
export const openSettings = (): Promise<void> => Linking.openSettings()
