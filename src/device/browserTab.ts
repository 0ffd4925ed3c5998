import { openBrowserAsync } from 'expo-web-browser'

/** Opens a page over the app. The person comes back by closing it, which `onAppState` tells. */
export async function openBrowserTab(url: string): Promise<void> {
  await openBrowserAsync(url)
}
