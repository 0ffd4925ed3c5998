import { openBrowserAsync } from 'expo-web-browser'

/**
 * Opens a page over the app. The person comes back by closing it, which `onAppState` tells. Whoever leaves it open,
 * to read a code for instance, finds it among the recent apps, and the next page opens beside it.
 */
export async function openBrowserTab(url: string): Promise<void> {
  await openBrowserAsync(url, { useProxyActivity: false, showInRecents: true })
}
