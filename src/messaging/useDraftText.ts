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
  /** What was sent and has no answer yet, one message after another, as long as it stands before what is typed since. */
  const leaving = useRef<string[]>([])
  return {
    text: useField(form, 'text'),
    read,
    write: (text: string) => {
      if (!text.startsWith(leaving.current[0] ?? '')) leaving.current = []
      form.change({ text })
    },
    noteSending: (messages: string[] = []) => {
      leaving.current = messages
    },
    /** The message that an earlier visit sent without an answer. */
    takeUp: (sent = '') => {
      if (sent && !leaving.current.length && read().startsWith(sent)) leaving.current = [sent]
    },
    /**
     * A text as the messages that it is: one without an answer is never sent again as a part of the next. Whoever
     * writes on in its last word corrects it: "at 5", "at 5:30".
     */
    inMessages: (text: string) => {
      const messages: string[] = []
      let rest = text
      for (const message of leaving.current) {
        const more = rest.slice(message.length)
        const isCorrected = /\S$/.test(message) && /^\S/.test(more)
        if (!rest.startsWith(message) || isCorrected) break
        messages.push(message)
        rest = more.trimStart()
      }
      return rest || !messages.length ? [...messages, rest] : messages
    },
    /** Only what was sent goes: a template, say, leaves the text that is being written. */
    clearSent: (sent = '') => {
      const [first = ''] = leaving.current
      const isLeaving = !!sent.trim() && sent.trim() === first.trim()
      const text = read()
      if (text.trim() === sent.trim()) form.forget()
      else if (isLeaving && text.startsWith(first))
        form.change({ text: text.slice(first.length).trimStart() || text })
      if (isLeaving) leaving.current = leaving.current.slice(1)
    },
  }
}
