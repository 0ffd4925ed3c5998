import { type Own, propertyGalleryDraft } from '@/domain'

/** The message to the client; without a link that may be sent it is the description alone. */
export function messageWithGallery(caption: string, link?: string): { text: Own; problem?: string } {
  if (!link) return { text: caption }
  try {
    return { text: propertyGalleryDraft(caption, link) }
  } catch (error) {
    return { text: caption, problem: (error as Error).message }
  }
}
