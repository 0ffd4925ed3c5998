import { useState } from 'react'
import { resizeImage } from '@/device/images'
import { useField } from '@/drafts/fields'
import { uploadUri } from '@/session/uploads'
import { choosePhotos, type PickedAsset, showError, takePhotos, toast, useLeftPhoto } from '@/ui'
import type { InspectionForm } from './inspectionForm'

const MOST_PHOTOS = 40
const WIDEST = 1600

async function upload({ uri, width }: PickedAsset) {
  const small = await resizeImage(uri, Math.min(WIDEST, width || WIDEST), 0.8)
  return (await uploadUri(small, 'inspection', 'image/jpeg')).url
}

/**
 * Picks photos and uploads them one after the other; those that arrived stay when one fails. `place` names the
 * checklist.
 */
export function useInspectionPhotos(form: InspectionForm, place: string, isOpen: boolean) {
  /** Photos on the phone that are on their way. */
  const [leaving, setLeaving] = useState<string[]>([])
  const free = MOST_PHOTOS - useField(form, 'photos').length

  async function add(pick: () => Promise<PickedAsset[] | undefined>) {
    try {
      const picked = await pick()
      if (!picked) return toast.error('Permission दें')
      const photos = picked.slice(0, free)
      setLeaving(photos.map(({ uri }) => uri))
      for (const photo of photos) {
        const url = await upload(photo)
        form.change((now) => ({ photos: [...now.photos, url] }))
        setLeaving(([_, ...rest]) => rest)
      }
    } catch (error) {
      showError(error)
    }
    setLeaving([])
  }
  useLeftPhoto(isOpen ? place : undefined, (photo) => add(async () => [photo]))
  return {
    leaving,
    isFull: free <= 0,
    take: () => void add(() => takePhotos(place)),
    choose: () => void add(choosePhotos),
  }
}
