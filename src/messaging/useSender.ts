import { useEffect, useEffectEvent, useRef } from 'react'
import { navigate } from '@/device/navigation'
import { written } from '@/domain'
import { ApiError } from '@/session/client'
import { type AccountContext, AccountScopeChangedError } from '@/session/store'
import { showError, toast, useStillHere } from '@/ui'
import {
  arrivedUnanswered,
  forgetAttempt,
  type ShownMessage,
  sendMessage,
  unanswered,
  useIsSending,
} from './outgoing'
import { type Conversation, conversationPath } from './records'
import type { Outgoing } from './thread/threadRules'
import { useDraftText } from './useDraftText'

type Mail = { subject?: string; replyToId?: string }

type SenderProps = {
  conversation: Pick<Conversation, 'id' | 'channel'>
  /** Who reads it. */
  to?: string | null
  /** What its side has written, the oldest first. */
  own: readonly ShownMessage[]
  account: AccountContext
  /** Fetches the conversation again. */
  refresh: () => unknown
  /** The message has arrived. Where its answer was lost, the conversation has shown it since. */
  onArrived: (message: Outgoing) => void
}

/** What is being written in the open conversation, and its way out. */
export function useSender({ conversation, to, own, account, refresh, onArrived }: SenderProps) {
  const { id } = conversation
  const sending = useIsSending(id)
  const { noteSending, takeUp, inMessages, clearSent, ...draft } = useDraftText(id)
  const isHere = useStillHere()
  const last = own.at(-1)?.id

  const arrived = (message: Outgoing) => {
    clearSent(message.text)
    onArrived(message)
  }

  const isFirstLook = useRef(true)
  const look = useEffectEvent(async () => {
    if (isFirstLook.current) {
      isFirstLook.current = false
      takeUp((await unanswered(conversation, account))?.text)
    }
    const message = await arrivedUnanswered(conversation, own, account)
    if (!message) return
    arrived(message)
    await forgetAttempt(id, account)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the newest message may be the one that had no answer
  useEffect(() => {
    if (!sending) look().catch(showError)
  }, [last, sending])

  const sendOne = (message: Outgoing, mail: Mail) =>
    sendMessage(conversation, message, { ...mail, own }, account)
      .then(() => arrived(message))
      .catch((error) => {
        // A refused one is written anew.
        if (!(error instanceof ApiError && error.isRetryable)) noteSending()
        throw error
      })
      .finally(() => void refresh())

  return {
    ...draft,
    sending,
    async send({ text, ...message }: Outgoing, mail: Mail = {}): Promise<void> {
      if (text === undefined) return sendOne(message, mail)
      const texts = inMessages(text)
      noteSending(texts)
      for (const before of texts.slice(0, -1)) await sendOne({ text: before }, mail)
      await sendOne({ text: texts.at(-1), ...message }, mail)
    },
    /** On its page it is told why, elsewhere whose message it was. */
    tellUnsent(error: unknown, tell = () => showError(error)) {
      if (isHere() || error instanceof AccountScopeChangedError) return tell()
      const action = { label: 'Open', onPress: () => navigate(conversationPath(conversation)) }
      toast.error(`Your message to ${written(to) || 'Visitor'} may not have gone out.`, action)
    },
  }
}
