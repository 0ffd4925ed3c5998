import { Linking } from 'react-native'

/** Hands an address to whichever app the phone has for it. */
export async function openUrl(url: string): Promise<void> {
  await Linking.openURL(url)
}

/** The system's settings of this app. */
export const openSettings = (): Promise<void> => Linking.openSettings()
