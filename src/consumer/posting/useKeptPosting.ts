import { useEffect, useState } from 'react'
import { readInboxDraft, saveInboxDraft } from '@/drafts/inboxDrafts'
import { captureAccountContext } from '@/session/store'
import type { PostForm, PostValues } from './postForm'

const PLACE = 'new-listing'

/**
 * A new listing stays on the phone until it is posted: the camera needs so much memory that the system may close the
 * app behind it. Photos are kept once they are uploaded.
 */
export function useKeptPosting(form: PostForm, isNew: boolean) {
  const [account] = useState(captureAccountContext)
  const [isRestored, setRestored] = useState(false)
  const [isRead, setRead] = useState(!isNew)
  // Without a database, or signed out, the form lives as long as its screen.
  const keep = (text: string) => void saveInboxDraft(PLACE, text, account).catch(() => {})

  // biome-ignore lint/correctness/useExhaustiveDependencies: `keep` is another one at every drawing
  useEffect(() => {
    if (!isNew) return
    let isOpen = true
    readInboxDraft(PLACE, account)
      .then((kept) => {
        if (kept && isOpen) setRestored(form.restore(JSON.parse(kept) as PostValues))
      })
      .catch(() => {})
      .finally(() => setRead(true))
    const stop = form.store.subscribe(({ values, isTouched }) => {
      const photos = values.photos.filter(({ state }) => !state)
      if (isTouched) keep(JSON.stringify({ ...values, photos }))
    })
    return () => {
      isOpen = false
      stop()
    }
  }, [form, isNew, account])

  return {
    isRestored,
    /** Until then a change would stand in the way of what an earlier visit left. */
    isRead,
    forget: () => {
      if (!isNew) return
      form.clear()
      keep('')
      setRestored(false)
    },
  }
}
