import Constants from 'expo-constants'
import { clearSharedPayloads, getSharedPayloads } from 'expo-sharing'
import { Linking } from 'react-native'

/** A text, or the address of a file, that another app has handed over. */
export interface SharedItem {
  shareType: string
  value: string
  mimeType?: string
}

/** Stays there until it is cleared; a later share takes its place. */
export const sharedItems = (): SharedItem[] => getSharedPayloads()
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
