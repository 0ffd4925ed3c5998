export async function shareText(text: string): Promise<void> {
  if (!navigator.share) throw new Error('This browser has no share sheet.')
  await navigator.share({ text }).catch((error) => {
    // Closed again without sharing.
    if (error.name !== 'AbortError') throw error
  })
}
