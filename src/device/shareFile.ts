import { isAvailableAsync, shareAsync } from 'expo-sharing'

export const canShareFiles = (): Promise<boolean> => isAvailableAsync()

/** Opens the system's share sheet for one local file; resolves once it is closed. */
export const shareFile = (uri: string, mimeType: string, dialogTitle?: string): Promise<void> =>
  shareAsync(uri, { mimeType, dialogTitle })
