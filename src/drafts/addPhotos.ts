import { resizeImage } from '@/device/images'
import { keepPhoto } from '@/session/phonePhotos'
import { type PickedAsset, showError, toast } from '@/ui'

type Wanted = { kind: Parameters<typeof keepPhoto>[1]; widest: number; most?: number }

let adding = 0
/** Whether chosen photos are still being copied or made smaller: a form that was sent now would go without them. */
export const isAddingPhotos = () => adding > 0

/** Makes picked photos small, keeps them on the phone and gives their addresses to the form; `FormPhotos` sends them. */
export async function addPhotos(
  pick: () => Promise<PickedAsset[] | undefined>,
  { kind, widest, most }: Wanted,
  add: (address: string) => void,
): Promise<void> {
  adding += 1
  try {
    const picked = await pick()
    if (!picked) return toast.error('Permission दें')
    for (const { uri, width } of picked.slice(0, most))
      add(await keepPhoto(await resizeImage(uri, Math.min(width || widest, widest), 0.8), kind))
  } catch (error) {
    showError(error)
  } finally {
    adding -= 1
  }
}
