import { useEffect, useState } from 'react'
import { readInboxDraft, saveInboxDraft } from '@/drafts/inboxDrafts'
import { captureAccountContext } from '@/session/store'

/** What is typed about a lead stays on the phone until it is saved, also when the app is closed without a connection. */
export function useKeptText(name: string) {
  const [text, setText] = useState('')
  const [account] = useState(captureAccountContext)
  useEffect(() => {
    // What was typed meanwhile is newer. Where the store can't be read, the text lives as long as the page.
    readInboxDraft(name, account).then(
      (kept) => setText((typed) => typed || kept),
      () => {},
    )
  }, [name, account])
  const change = (next: string) => {
    setText(next)
    saveInboxDraft(name, next, account).catch(() => {})
  }
  return [text, change] as const
}
