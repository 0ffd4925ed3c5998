import { copyToClipboard } from './clipboard'

/** Firefox, and Chrome on Linux, have no share sheet: there the text can be pasted wherever one likes. */
export async function shareText(text: string): Promise<boolean> {
  if (!navigator.share) {
    await copyToClipboard(text)
    return false
  }
  await navigator.share({ text }).catch((error) => {
    // Closed again without sharing.
    if (error.name !== 'AbortError') throw error
  })
  return true
}
