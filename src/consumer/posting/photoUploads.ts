import { randomUUID } from '@/device/crypto'
import { resizeImage } from '@/device/images'
import { onConnectionBack } from '@/session/connection'
import { assertAccountContext, captureAccountContext } from '@/session/store'
import { uploadUri } from '@/session/uploads'
import { choosePhotos, type PickedAsset, showError, takePhotos, toast } from '@/ui'
import type { PostForm, PostPhoto } from './postForm'

const WIDEST = 1920
const FIRST_WAIT = 3_000
const LONGEST_WAIT = 30_000

/** Nobody has refused the photo: it only found no way to the server, or the server has its troubles. */
const isOnlyDelayed = (error: unknown) =>
  error instanceof TypeError ||
  (error instanceof Error && 'isRetryable' in error && error.isRetryable === true)

/** Brings picked photos to the server while the person goes on with the form. */
export function makePhotoUploads(form: PostForm) {
  const account = captureAccountContext()
  let isOpen = true
  /** Ends the pauses of photos that wait for a connection. */
  const pauses = new Set<() => void>()
  const tryAgain = () => {
    for (const end of [...pauses]) end()
  }

  const change = (key: string, changes: Partial<PostPhoto>) =>
    form.change(({ photos }) => ({
      photos: photos.map((photo) => (photo.key === key ? { ...photo, ...changes } : photo)),
    }))
  const drop = (keys: readonly string[]) =>
    form.change(({ photos }) => ({ photos: photos.filter(({ key }) => !keys.includes(key)) }))
  const isWanted = (key: string) => isOpen && form.read().photos.some((photo) => photo.key === key)

  const pause = (ms: number) =>
    new Promise<void>((resolve) => {
      const end = () => {
        clearTimeout(timer)
        pauses.delete(end)
        resolve()
      }
      const timer = setTimeout(end, ms)
      pauses.add(end)
    })

  /** Goes on until the photo has arrived, was refused, or is not wanted any more. */
  async function send(key: string, { uri, width }: PickedAsset) {
    const small = await resizeImage(uri, Math.min(width || WIDEST, WIDEST), 0.8)
    for (let wait = FIRST_WAIT; isWanted(key); wait = Math.min(2 * wait, LONGEST_WAIT)) {
      try {
        assertAccountContext(account)
        const { url } = await uploadUri(small, 'listing')
        return change(key, { url, state: undefined })
      } catch (error) {
        if (!isOnlyDelayed(error)) throw error
        change(key, { state: 'waiting' })
        await pause(wait)
        change(key, { state: 'uploading' })
      }
    }
  }

  async function add(pick: () => Promise<PickedAsset[] | undefined>) {
    try {
      const chosen = await pick()
      if (!chosen) return toast.error('Permission दें')
      const picked = chosen.map((asset) => ({ key: randomUUID(), asset }))
      const added = picked.map(({ key, asset }): PostPhoto => ({ key, url: asset.uri, state: 'uploading' }))
      if (added.length) form.change(({ photos }) => ({ photos: [...photos, ...added] }))
      for (const [index, { key, asset }] of picked.entries()) {
        try {
          await send(key, asset)
        } catch (error) {
          drop(picked.slice(index).map((each) => each.key))
          throw error
        }
      }
    } catch (error) {
      if (isOpen) showError(error)
    }
  }

  return {
    choose: () => void add(choosePhotos),
    /** `place` names what the photo is for. */
    take: (place: string) => void add(() => takePhotos(place)),
    /** One that was taken before. */
    addTaken: (photo: PickedAsset) => void add(async () => [photo]),
    tryAgain,
    /** While the screen is there; the returned function ends all uploads. */
    open() {
      isOpen = true
      // An earlier visit took their uploads along.
      const stranded = form.read().photos.filter(({ state }) => state)
      if (stranded.length) drop(stranded.map(({ key }) => key))
      const forget = onConnectionBack(tryAgain)
      return () => {
        isOpen = false
        forget()
        tryAgain()
      }
    },
  }
}
