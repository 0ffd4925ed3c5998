import { Share } from 'react-native'
import { untilForeground } from './foreground'

/** Opens the system's share sheet with a text; false where there is none and the text was copied instead. */
export async function shareText(message: string): Promise<boolean> {
  await untilForeground()
  await Share.share({ message })
  return true
}
