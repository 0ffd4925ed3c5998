import { resizeImage } from '@/device/images'
import { keepPhoto } from '@/session/phonePhotos'
import { type PickedAsset, showError, toast } from '@/ui'

type Wanted = { kind: Parameters<typeof keepPhoto>[1]; widest: number; most?: number }

/** Makes picked photos small, keeps them on the phone and gives their addresses to the form; `FormPhotos` sends them. */
export async function addPhotos(
  pick: () => Promise<PickedAsset[] | undefined>,
  { kind, widest, most }: Wanted,
  add: (address: string) => void,
): Promise<void> {
  try {
    const picked = await pick()
    if (!picked) return toast.error('Permission दें')
    for (const { uri, width } of picked.slice(0, most))
      add(await keepPhoto(await resizeImage(uri, Math.min(width || widest, widest), 0.8), kind))
  } catch (error) {
    showError(error)
  }
}
