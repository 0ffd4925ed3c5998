import { Share } from 'react-native'
import { untilForeground } from './foreground'

/** Opens the system's share sheet with a text. Whether it was sent, nobody can tell. */
export async function shareText(message: string): Promise<void> {
  await untilForeground()
  await Share.share({ message })
}
