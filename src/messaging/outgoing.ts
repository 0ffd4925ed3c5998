import { randomUUID } from '@/device/crypto'
import { path, whatsappSendSchema } from '@/domain'
import { readInboxDraft, saveInboxDraft } from '@/drafts/inboxDrafts'
import { api } from '@/session/client'
import { create } from '@/session/create'
import type { AccountContext } from '@/session/store'
import type { Conversation } from './records'
import type { Outgoing } from './thread/threadRules'

/* The way of a message to the server. A lost answer, a closed page or a restart never sends it twice. */

type Content = { text: string; subject?: string; replyToId?: string }

/** A message on its way; the same message keeps its id until it has arrived. */
type Attempt = Content & { requestId: string }

const attemptTarget = (conversationId: string) => `sms-attempt:${conversationId}`

const storedAttempt = (id: string, account: AccountContext): Promise<Partial<Attempt> | null> =>
  readInboxDraft(attemptTarget(id), account)
    .then(JSON.parse)
    .catch(() => null)

/** The same words are a new message from now on, even if an earlier one may have arrived. */
export const forgetAttempt = (id: string, account: AccountContext) =>
  saveInboxDraft(attemptTarget(id), '', account)

/** The subject and the answered e-mail of a draft that was on its way already. */
export async function mailOfDraft(id: string, account: AccountContext): Promise<Mail | undefined> {
  await sendsEnded(id)
  const [attempt, draft] = await Promise.all([storedAttempt(id, account), readInboxDraft(id, account)])
  if (draft && attempt?.text === draft.trim()) return attempt
}

async function attemptOf(id: string, content: Content, account: AccountContext): Promise<Attempt> {
  const stored = await storedAttempt(id, account)
  const isSame =
    typeof stored?.requestId === 'string' &&
    stored.text === content.text &&
    stored.subject === content.subject &&
    stored.replyToId === content.replyToId
  const attempt = isSame ? (stored as Attempt) : { ...content, requestId: randomUUID() }
  // Nothing leaves the phone that it would not know again.
  await saveInboxDraft(attemptTarget(id), JSON.stringify(attempt), account)
  return attempt
}

/** The conversations in which a message is on its way, whoever has them open. */
const useSends = create<{ running: Readonly<Record<string, Promise<void> | undefined>> }>(() => ({
  running: {},
}))

export const useIsSending = (id: string) => useSends(({ running }) => !!running[id])

/** Resolves when nothing is on its way in the conversation. */
const sendsEnded = (id: string): Promise<void> =>
  useSends.getState().running[id]?.catch(() => {}) ?? Promise.resolve()

export const isSending = (id: string) => !!useSends.getState().running[id]

type Mail = { subject?: string; replyToId?: string }

/** Sends a message; then the conversation's draft goes, if it was this text. */
export function sendMessage(
  conversation: Pick<Conversation, 'id' | 'channel'>,
  message: Outgoing,
  mail: Mail,
  account: AccountContext,
): Promise<void> {
  const { id } = conversation
  const note = (sending?: Promise<void>) =>
    useSends.setState(({ running }) => ({ running: { ...running, [id]: sending } }))
  const sending = deliver(conversation, message, mail, account).finally(() => note())
  note(sending)
  return sending
}

async function deliver(
  { id, channel }: Pick<Conversation, 'id' | 'channel'>,
  message: Outgoing,
  { subject, replyToId }: Mail,
  account: AccountContext,
) {
  if (channel === 'SMS' || channel === 'EMAIL') {
    const content: Content = { text: message.text?.trim() ?? '' }
    if (channel === 'EMAIL') Object.assign(content, { subject }, replyToId && { replyToId })
    const attempt = await attemptOf(id, content, account)
    await api(`/messaging/${channel.toLowerCase()}/send`, {
      body: { conversationId: id, ...attempt },
      ownerContext: account,
    })
  } else {
    const isChat = channel === 'CHAT'
    const body = isChat ? { text: message.text?.trim() } : { conversationId: id, ...message }
    if (!isChat) whatsappSendSchema.parse(body)
    const { requestId } = await attemptOf(id, { text: JSON.stringify(message) }, account)
    const headers = { 'Idempotency-Key': requestId }
    const url = isChat ? path`/chat/threads/${id}` : '/whatsapp/send'
    await api(url, { body, headers, ownerContext: account })
  }
  if (message.text) {
    const draft = await readInboxDraft(id, account)
    if (draft.trim() === message.text.trim()) await saveInboxDraft(id, '', account)
  }
  await forgetAttempt(id, account)
}
