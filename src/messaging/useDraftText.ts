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
  return {
    text: useField(form, 'text'),
    read,
    write: (text: string) => form.change({ text }),
    /** Only what was sent goes: a template, say, leaves the text that is being written. */
    clearSent: (sent = '') => {
      if (read().trim() === sent.trim()) form.forget()
    },
  }
}
