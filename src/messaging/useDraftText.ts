import { useField } from '@/drafts/fields'
import type { KeptAs } from '@/drafts/keptForm'
import { useKeptForm } from '@/drafts/useKeptForm'
import type { AccountContext } from '@/session/store'
import { showError } from '@/ui'
import { forgetAttempt } from './outgoing'

const EMPTY = { text: '' }

/** As other pages leave a text for the conversation. */
const AS_WRITTEN: KeptAs<typeof EMPTY> = {
  format: ({ text = '' }) => text,
  parse: (text) => ({ text }),
  onError: showError,
}

/**
 * The text being written in a conversation, as it was left there the last time. With `freshStart`, whoever empties
 * the field begins anew: the same words are another message then.
 */
export function useDraftText(id: string, account: AccountContext, freshStart: boolean) {
  const form = useKeptForm(id, EMPTY, AS_WRITTEN)
  return {
    text: useField(form, 'text'),
    write: (text: string) => {
      form.change({ text })
      if (freshStart && !text) forgetAttempt(id, account).catch(showError)
    },
    /** Only what was sent goes: a template, say, leaves the text that is being written. */
    clearSent: (sent = '') => {
      if (form.read().text.trim() === sent.trim()) form.forget()
    },
  }
}
