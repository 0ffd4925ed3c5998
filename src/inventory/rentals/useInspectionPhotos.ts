import { useState } from 'react'
import { resizeImage } from '@/device/images'
import { uploadUri } from '@/session/uploads'
import {
  type PickedAsset,
  pickFromLibrary,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
  showError,
  takeWithCamera,
  toast,
} from '@/ui'

export const MOST_PHOTOS = 40
const MOST_AT_ONCE = 20
const WIDEST = 1600

const PICKERS = {
  camera: async () => {
    const { granted } = await requestCameraPermissionsAsync()
    return granted ? takeWithCamera({ mediaTypes: ['images'], quality: 0.9 }) : undefined
  },
  gallery: async () => {
    const { granted } = await requestMediaLibraryPermissionsAsync()
    if (!granted) return
    return pickFromLibrary({
      mediaTypes: ['images'],
      allowsMultipleSelection: true,
      selectionLimit: MOST_AT_ONCE,
      quality: 0.9,
    })
  },
}

async function upload({ uri, width }: PickedAsset) {
  const small = await resizeImage(uri, Math.min(WIDEST, width || WIDEST), 0.8)
  return (await uploadUri(small, 'inspection', 'image/jpeg')).url
}

/** Picks photos and uploads them one after the other; those that arrived stay when one fails. */
export function useInspectionPhotos(count: number) {
  /** Photos on the phone that are on their way. */
  const [leaving, setLeaving] = useState<string[]>([])
  const free = MOST_PHOTOS - count

  async function add(from: keyof typeof PICKERS, onAdd: (url: string) => void) {
    try {
      const picked = await PICKERS[from]()
      if (!picked) return toast.error('Permission दें')
      const photos = (picked.assets ?? []).slice(0, free)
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
