import { useRef } from 'react'
import { useField } from '@/drafts/fields'
import type { KeptAs } from '@/drafts/keptForm'
import { useKeptForm } from '@/drafts/useKeptForm'
import { showError } from '@/ui'

const EMPTY = { text: '' }

/** As other pages leave a text for the conversation. */
const AS_WRITTEN: KeptAs<typeof EMPTY> = {
  format: ({ text = '' }) => text,
  parse: (text) => ({ text }),
  onError: showError,
}

/** The text being written in a conversation, as it was left there the last time. */
export function useDraftText(id: string) {
  const form = useKeptForm(id, EMPTY, AS_WRITTEN)
  const read = () => form.read().text
  /** What is on its way, as long as it stands before what is typed since. */
  const leaving = useRef('')
  return {
    text: useField(form, 'text'),
    read,
    write: (text: string) => {
      if (!text.startsWith(leaving.current)) leaving.current = ''
      form.change({ text })
    },
    noteSending: (text = '') => {
      leaving.current = text
    },
    /** Only what was sent goes: a template, say, leaves the text that is being written. */
    clearSent: (sent = '') => {
      const text = read()
      if (text.trim() === sent.trim()) form.forget()
      else if (sent.trim() && sent.trim() === leaving.current.trim() && text.startsWith(leaving.current))
        form.change({ text: text.slice(leaving.current.length).trimStart() })
    },
  }
}
