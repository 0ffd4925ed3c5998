import { Share } from 'react-native'
import { inFront } from './whenInFront'

/** Opens the system's share sheet with a text. Whether it was sent, nobody can tell. */
export async function shareText(message: string): Promise<void> {
  await inFront()
  await Share.share({ message })
}
