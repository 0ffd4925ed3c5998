import { create } from '@/device/create'
import { randomUUID } from '@/device/crypto'
import { path, whatsappSendSchema } from '@/domain'
import { inboxDraftTargets, readInboxDraft, saveInboxDraft } from '@/drafts/keptTexts'
import { api, QUICK_CALL_MS } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { type AccountContext, captureAccountContext } from '@/session/store'
import type { Conversation, InboxMessage } from './records'
import type { Outgoing } from './thread/threadRules'

/* The way of a message to the server. A lost answer, a closed page or a restart never sends it twice. */

type Content = { text: string; subject?: string; replyToId?: string }

/** A message on its way; the same message keeps its id until it has arrived. */
type Attempt = Content & {
  requestId: string
  /** When it was first sent, and after which message of the own side. */
  at: number
  after?: string
  /** So many of the same text had arrived by then that the conversation did not show yet. */
  twins?: number
  /** No draft holds it: a template, a file. */
  isLoose?: boolean
}

export const UNSENT_KEY = ['conversations', 'unsent'] as const

const attemptTarget = (conversationId: string) => `sms-attempt:${conversationId}`

const storedAttempt = (id: string, account: AccountContext): Promise<Partial<Attempt> | null> =>
  readInboxDraft(attemptTarget(id), account)
    .then(JSON.parse)
    .catch(() => null)

/** The same words are a new message from now on. */
export const forgetAttempt = (id: string, account: AccountContext) =>
  saveInboxDraft(attemptTarget(id), '', account)

const messageOf = ({ text = '' }: Partial<Attempt>, channel: Conversation['channel']): Outgoing =>
  channel === 'SMS' || channel === 'EMAIL' ? { text } : JSON.parse(text)

/** The last message, while nobody knows whether it has arrived. */
export async function unanswered(
  { id, channel }: Pick<Conversation, 'id' | 'channel'>,
  account: AccountContext,
): Promise<Outgoing | undefined> {
  const attempt = await storedAttempt(id, account)
  return attempt?.text ? messageOf(attempt, channel) : undefined
}

/** A message as its conversation shows it. */
export type ShownMessage = Pick<InboxMessage, 'id' | 'createdAt'> &
  Partial<Pick<InboxMessage, 'body' | 'templateName' | 'mediaUrl' | 'meta'>>

/** So far the clocks of phone and server may be apart. */
const CLOCKS_APART_MS = 600_000

/**
 * The message whose answer was lost, once the conversation shows it. `own`: what its side has written, the oldest
 * first; whatever stood there before it was sent is another one.
 */
export async function arrivedUnanswered(
  { id, channel }: Pick<Conversation, 'id' | 'channel'>,
  own: readonly ShownMessage[],
  account: AccountContext,
): Promise<Outgoing | undefined> {
  const attempt = await storedAttempt(id, account)
  if (!attempt?.text || !attempt.at || isSending(id)) return
  const { at, after, subject, twins = 0 } = attempt
  const sent = messageOf(attempt, channel)
  const isSent = ({ createdAt, body, templateName, mediaUrl, meta }: ShownMessage) =>
    Date.parse(createdAt) > at - CLOCKS_APART_MS &&
    (templateName ?? undefined) === sent.templateName &&
    !!mediaUrl === !!sent.mediaUrl &&
    (!!templateName || (body ?? '').trim() === (sent.text ?? '').trim()) &&
    (meta?.subject ?? subject) === subject
  if (sinceMessage(own, after).filter(isSent).length > twins) return sent
  // It won't arrive any more, and nobody could send it from here.
  if (attempt.isLoose && Date.now() - at > CLOCKS_APART_MS) await forgetAttempt(id, account)
}

/** The conversations in which a text waits, or a message without one that had no answer. */
export async function unsentConversations(): Promise<string[]> {
  const account = captureAccountContext()
  const targets = await inboxDraftTargets(account)
  const waits = async (target: string) => {
    const id = target.replace(attemptTarget(''), '')
    // The attempt of a text outlives the text: whoever has thrown it away waits for nothing.
    return id === target || (await storedAttempt(id, account))?.isLoose ? [id] : []
  }
  return (await Promise.all(targets.map(waits))).flat()
}

/** The subject and the answered e-mail of a draft that was on its way already. */
export async function mailOfDraft(
  id: string,
  account: AccountContext,
): Promise<Partial<Content> | undefined> {
  await sendsEnded(id)
  const [attempt, draft] = await Promise.all([storedAttempt(id, account), readInboxDraft(id, account)])
  if (draft && attempt?.text && draft.trim().startsWith(attempt.text)) return attempt
}

/**
 * How often a text has arrived since a message of the own side. Over a bad line the conversation shows it later, and
 * the same text sent once more must not be taken for it.
 */
const arrivals = new Map<string, { after?: string; count: number }>()

const sinceMessage = (own: readonly ShownMessage[], after?: string) =>
  own.slice(own.findLastIndex(({ id }) => id === after) + 1)

function countUnseen(key: string, text: string, own: readonly ShownMessage[]): number {
  const { after, count } = arrivals.get(key) ?? { count: 0 }
  const seen = sinceMessage(own, after).filter(({ body }) => body?.trim() === text).length
  if (seen >= count) arrivals.delete(key)
  return Math.max(0, count - seen)
}

async function requestIdOf(
  id: string,
  content: Content,
  more: Pick<Attempt, 'after' | 'isLoose' | 'twins'>,
  account: AccountContext,
): Promise<string> {
  const stored = await storedAttempt(id, account)
  const isSame =
    typeof stored?.requestId === 'string' &&
    stored.text === content.text &&
    stored.subject === content.subject &&
    stored.replyToId === content.replyToId
  if (isSame) return stored.requestId as string
  const attempt: Attempt = { ...content, requestId: randomUUID(), at: Date.now(), ...more }
  // Nothing leaves the phone that it would not know again.
  await saveInboxDraft(attemptTarget(id), JSON.stringify(attempt), account)
  return attempt.requestId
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

type Context = {
  /** For an e-mail. */
  subject?: string
  replyToId?: string
  /** What its side has written above it, the oldest first. */
  own?: readonly ShownMessage[]
}

/** Sends a message; then the conversation's draft goes, if it was this text. */
export function sendMessage(
  conversation: Pick<Conversation, 'id' | 'channel'>,
  message: Outgoing,
  context: Context,
  account: AccountContext,
): Promise<void> {
  const { id } = conversation
  const note = (sending?: Promise<void>) =>
    useSends.setState(({ running }) => ({ running: { ...running, [id]: sending } }))
  const sending = deliver(conversation, message, context, account).finally(() => {
    note()
    void queryClient.invalidateQueries({ queryKey: UNSENT_KEY })
  })
  note(sending)
  return sending
}

async function deliver(
  { id, channel }: Pick<Conversation, 'id' | 'channel'>,
  message: Outgoing,
  { subject, replyToId, own = [] }: Context,
  account: AccountContext,
) {
  const after = own.at(-1)?.id
  const text = message.text?.trim() ?? ''
  const key = `${id} ${text}`
  const twins = countUnseen(key, text, own)
  const isPlain = channel === 'SMS' || channel === 'EMAIL'
  const content: Content = { text: isPlain ? text : JSON.stringify(message) }
  if (isPlain) {
    if (channel === 'EMAIL') Object.assign(content, { subject }, replyToId && { replyToId })
    const requestId = await requestIdOf(id, content, { after, twins }, account)
    await api(`/messaging/${channel.toLowerCase()}/send`, {
      body: { conversationId: id, ...content, requestId },
      ownerContext: account,
      limitMs: QUICK_CALL_MS,
    })
  } else {
    const isChat = channel === 'CHAT'
    const body = isChat ? { text: message.text?.trim() } : { conversationId: id, ...message }
    if (!isChat) whatsappSendSchema.parse(body)
    const more = { after, twins, isLoose: !!(message.templateName || message.mediaUrl) }
    const requestId = await requestIdOf(id, content, more, account)
    const headers = { 'Idempotency-Key': requestId }
    const url = isChat ? path`/chat/threads/${id}` : '/whatsapp/send'
    await api(url, { body, headers, ownerContext: account, limitMs: QUICK_CALL_MS })
  }
  const before = arrivals.get(key) ?? { after, count: 0 }
  if (text) arrivals.set(key, { ...before, count: before.count + 1 })
  if (message.text) {
    const draft = await readInboxDraft(id, account)
    if (draft.trim() === message.text.trim()) await saveInboxDraft(id, '', account)
  }
  await forgetAttempt(id, account)
}
