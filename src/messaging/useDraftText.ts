import { useEffect, useRef, useState } from 'react'
import { readInboxDraft, saveInboxDraft } from '@/drafts/inboxDrafts'
import { type AccountContext, assertAccountContext } from '@/session/store'
import { showError } from '@/ui'
import { forgetAttempt, sendsEnded } from './outgoing'

/**
 * The text being written in a conversation, as it was left there the last time. With `freshStart`, whoever empties
 * the field begins anew: the same words are another message then.
 */
export function useDraftText(id: string, account: AccountContext, freshStart: boolean) {
  const [text, setText] = useState('')
  const typed = useRef(false)

  useEffect(() => {
    let left = false
    const restore = async () => {
      // What is still on its way is no draft any more once it has arrived.
      await sendsEnded(id)
      const stored = await readInboxDraft(id, account)
      if (left || typed.current) return
      assertAccountContext(account)
      setText(stored)
    }
    restore().catch((error) => {
      if (!left) showError(error)
    })
    return () => {
      left = true
    }
  }, [id, account])

  return {
    text,
    write: (next: string) => {
      typed.current = true
      setText(next)
      saveInboxDraft(id, next, account).catch(showError)
      if (freshStart && !next) forgetAttempt(id, account).catch(showError)
    },
    /** Only what was sent goes: a template, say, leaves the text that is being written. */
    clearSent: (sent = '') => setText((now) => (now.trim() === sent.trim() ? '' : now)),
  }
}
