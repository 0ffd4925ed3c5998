import { requireNativeModule } from 'expo'
import Constants from 'expo-constants'
import { clearSharedPayloads } from 'expo-sharing'
import { Linking } from 'react-native'

/** A text, or the address of a file, that another app has handed over. */
export interface SharedItem {
  shareType: string
  value: string
  mimeType?: string
}

/** Our own module in modules/phone. */
const native = requireNativeModule<{ list(): SharedItem[] }>('QuorvaneSharedItems')

/** Stays there until it is cleared; a later share takes its place. */
export const sharedItems = (): SharedItem[] => native.list()
export const clearSharedItems = (): void => clearSharedPayloads()

/** Runs when something is shared while the app is open. */
export function onShare(listener: () => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => {
    if (url.includes('://expo-sharing')) listener()
  })
  return () => subscription.remove()
}

/** By which the phone knows the files of this app. */
export const appPackage = Constants.expoConfig?.android?.package ?? ''
