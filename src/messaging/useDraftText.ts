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
  /** What was sent and has no answer yet, as long as it stands before what is typed since. */
  const leaving = useRef('')
  const restOf = (text: string) =>
    text.startsWith(leaving.current) ? text.slice(leaving.current.length).trimStart() : ''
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
    /** The message that an earlier visit sent without an answer. */
    takeUp: (sent = '') => {
      if (!leaving.current && read().startsWith(sent)) leaving.current = sent
    },
    /**
     * A text as the messages that it is: one without an answer is never sent again as a part of the next. Whoever
     * writes on in its last word corrects it: "at 5", "at 5:30".
     */
    inMessages: (text: string) => {
      const rest = leaving.current.trim() && restOf(text)
      const isCorrected = /\S$/.test(leaving.current) && /^\S/.test(text.slice(leaving.current.length))
      return rest && !isCorrected ? [leaving.current, rest] : [text]
    },
    /** Only what was sent goes: a template, say, leaves the text that is being written. */
    clearSent: (sent = '') => {
      const isLeaving = !!sent.trim() && sent.trim() === leaving.current.trim()
      if (read().trim() === sent.trim()) form.forget()
      else if (isLeaving) form.change({ text: restOf(read()) || read() })
      if (isLeaving) leaving.current = ''
    },
  }
}
