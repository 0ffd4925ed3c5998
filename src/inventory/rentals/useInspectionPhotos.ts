import { useState } from 'react'
import { resizeImage } from '@/device/images'
import { uploadUri } from '@/session/uploads'
import { choosePhotos, type PickedAsset, showError, toast } from '@/ui'

const MOST_PHOTOS = 40
const WIDEST = 1600

async function upload({ uri, width }: PickedAsset) {
  const small = await resizeImage(uri, Math.min(WIDEST, width || WIDEST), 0.8)
  return (await uploadUri(small, 'inspection', 'image/jpeg')).url
}

/** Picks photos and uploads them one after the other; those that arrived stay when one fails. */
export function useInspectionPhotos(count: number) {
  /** Photos on the phone that are on their way. */
  const [leaving, setLeaving] = useState<string[]>([])
  const free = MOST_PHOTOS - count

  async function add(from: 'camera' | 'gallery', onAdd: (url: string) => void) {
    try {
      const picked = await choosePhotos(from)
      if (!picked) return toast.error('Permission दें')
      const photos = picked.slice(0, free)
      setLeaving(photos.map(({ uri }) => uri))
      for (const photo of photos) {
        onAdd(await upload(photo))
        setLeaving(([_, ...rest]) => rest)
      }
    } catch (error) {
      showError(error)
    }
    setLeaving([])
  }
  return { leaving, isFull: free <= 0, add }
}
