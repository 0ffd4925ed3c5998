import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { copyToClipboard } from '@/device/clipboard'
import { openUrl } from '@/device/openUrl'
import { type PickedFile, pickFiles } from '@/device/pickFiles'
import { broadcastMediaType, whatsappLink } from '@/domain'
import { alert } from '@/i18n/runtime'
import { useAuth } from '@/session/auth'
import { queryClient } from '@/session/queryClient'
import { type AccountContext, assertAccountContext } from '@/session/store'
import { openOutside, showError, toast } from '@/ui'
import { isSending, mailOfDraft } from '../outgoing'
import type { ConversationThreadPage, InboxMessage } from '../records'
import { useSender } from '../useSender'
import { FILE_TYPES, uploadedTo, uploadOnce } from './attachments'
import { composerOf, DEFAULT_SUBJECT, type Outgoing, replySubject, wayOut } from './threadRules'

type ComposerProps = {
  page: ConversationThreadPage
  /** All that are loaded, the oldest first. */
  messages: readonly InboxMessage[]
  account: AccountContext
  refresh: () => unknown
  /** A message has gone. */
  onSent: () => void
}

/** What is being written in a conversation, and its ways out. */
export function useComposer({ page, messages, account, refresh, onSent }: ComposerProps) {
  const { conversation } = page
  const { id, channel } = conversation
  const { user } = useAuth()
  const isMail = channel === 'EMAIL'
  const [sheet, setSheet] = useState<'property' | 'template'>()
  const [draftPreference, setDraftPreference] = useState<string | null>()
  const [subject, setSubject] = useState(DEFAULT_SUBJECT)
  /** The answered e-mail, and the subject there was before. */
  const [reply, setReply] = useState<{ id: string; before: string }>()
  const [file, setFile] = useState<PickedFile | null>(null)
  const [uploading, setUploading] = useState(false)
  const isUploading = useRef(false)
  const state = composerOf(page, user, draftPreference)

  const { text, read, write, sending, ...sender } = useSender({
    conversation,
    to: conversation.contactName || conversation.contactPhone,
    own: messages.filter(({ direction }) => direction === 'OUTBOUND'),
    account,
    refresh,
    onArrived(message) {
      // Another one may have been chosen meanwhile.
      setReply((now) => (now?.id === reply?.id ? undefined : now))
      setFile((now) => (now && message.mediaUrl && uploadedTo.get(now) === message.mediaUrl ? null : now))
      if (message.templateName) {
        setSheet(undefined)
        toast.success('Template भेजा गया')
      }
      if (state.isWhatsApp && (message.mediaUrl || message.text?.includes('https://')))
        for (const topic of ['lead', 'leads', 'kanban'] as const)
          void queryClient.invalidateQueries({ queryKey: [topic] })
      onSent()
    },
  })

  const restoreMail = useEffectEvent(async () => {
    const mail = await mailOfDraft(id, account)
    // It may have turned out meanwhile that it has arrived.
    if (!mail?.text || !read().trim().startsWith(mail.text)) return
    const { subject: given = DEFAULT_SUBJECT, replyToId } = mail
    // Unless somebody was quicker.
    setSubject((now) => (now === DEFAULT_SUBJECT ? given : now))
    if (replyToId) setReply((now) => now ?? { id: replyToId, before: DEFAULT_SUBJECT })
  })
  useEffect(() => {
    if (isMail) restoreMail().catch(showError)
  }, [isMail])

  async function send(message: Outgoing) {
    if (!state.canWrite || isSending(id)) return
    try {
      await sender.send(message, { subject, replyToId: reply?.id })
    } catch (error) {
      const way = wayOut(error, channel, message)
      if (way === 'draft') setDraftPreference(conversation.lastInboundAt ?? null)
      sender.tellUnsent(error, () => {
        if (way === 'draft') toast.info('Your draft is ready to open in WhatsApp.')
        else if (way)
          alert('Free-only messaging', 'Send the saved draft in WhatsApp Business.', [
            { text: 'Cancel', style: 'cancel' },
            { text: 'Open WhatsApp', onPress: () => openOutside(way.draftUrl) },
          ])
        else showError(error)
      })
    }
  }

  async function sendFile(chosen: PickedFile) {
    if (!chosen.mimeType) throw new Error('Choose a supported file type')
    const media = { mediaUrl: await uploadOnce(chosen), mediaType: broadcastMediaType(chosen.mimeType) }
    assertAccountContext(account)
    const caption = text.trim()
    await send(caption ? { text: caption, ...media } : media)
  }

  function submitFile(chosen: PickedFile) {
    // Before any wait: a second press does nothing.
    if (isUploading.current || !state.takesFiles) return
    isUploading.current = true
    setUploading(true)
    const end = () => {
      isUploading.current = false
      setUploading(false)
    }
    sendFile(chosen).catch(showError).finally(end)
  }

  async function copyDraft() {
    assertAccountContext(account)
    await copyToClipboard(text)
    toast.success('Draft copied')
  }

  /** Goes on in the phone's own WhatsApp; the text stays here too. */
  async function openDraft() {
    if (!state.isDraft || isSending(id)) return
    try {
      assertAccountContext(account)
    } catch (error) {
      return showError(error)
    }
    const draft = text.trim()
    await openUrl(whatsappLink(conversation.contactPhone, draft)).catch(() =>
      alert(
        'Could not open WhatsApp',
        'Open WhatsApp Business or WhatsApp on your device. Your draft is still here.',
        [
          { text: 'Close', style: 'cancel' },
          ...(draft ? [{ text: 'Copy draft', onPress: () => void copyDraft().catch(showError) }] : []),
        ],
      ),
    )
  }

  const chooseFile = () =>
    void pickFiles(FILE_TYPES)
      .then(([chosen]) => chosen && setFile(chosen))
      .catch(showError)

  const replyTo = ({ id: messageId, meta }: InboxMessage) => {
    setReply({ id: messageId, before: reply?.before ?? subject })
    setSubject(replySubject(meta?.subject))
  }

  const answered = messages.find((message) => message.id === reply?.id)
  return {
    ...state,
    text,
    write,
    /** Follows what was written already. */
    add: (more: string, gap: string) => write(read() ? read() + gap + more : more),
    sending,
    send: (message: Outgoing) => void send(message),
    openDraft: () => void openDraft(),
    /** What the send button does. */
    submit: () => {
      if (state.isDraft) void openDraft()
      else if (file) submitFile(file)
      else void send({ text })
    },
    file,
    uploading,
    chooseFile,
    removeFile: () => setFile(null),
    sheet,
    setSheet,
    subject,
    setSubject,
    replyTo,
    /** What the e-mail answers. */
    answered: reply && (answered?.body || subject),
    endReply: () => {
      if (reply && subject === replySubject(answered?.meta?.subject)) setSubject(reply.before)
      setReply(undefined)
    },
  }
}
export type Composer = ReturnType<typeof useComposer>
