import { useEffect, useRef, useState } from 'react'
import { copyToClipboard } from '@/device/clipboard'
import { openUrl } from '@/device/openUrl'
import { type PickedFile, pickFiles } from '@/device/pickFiles'
import { broadcastMediaType, whatsappLink } from '@/domain'
import { alert } from '@/i18n/runtime'
import { useAuth } from '@/session/auth'
import { queryClient } from '@/session/queryClient'
import { type AccountContext, assertAccountContext } from '@/session/store'
import { uploadUri } from '@/session/uploads'
import { openOutside, showError, toast } from '@/ui'
import { isSending, mailOfDraft, sendMessage, useIsSending } from '../outgoing'
import type { ConversationThreadPage, InboxMessage } from '../records'
import { useDraftText } from '../useDraftText'
import { FILE_TYPES } from './attachments'
import { composerOf, DEFAULT_SUBJECT, type Outgoing, replySubject, wayOut } from './threadRules'

/** Where a chosen file stands on the server: another try sends the same one. */
const uploads = new WeakMap<PickedFile, string>()

async function uploadOnce(file: PickedFile): Promise<Outgoing> {
  const { uri, mimeType } = file
  if (!mimeType) throw new Error('Choose a supported file type')
  const mediaUrl = uploads.get(file) ?? (await uploadUri(uri, 'whatsappattachment', mimeType)).url
  uploads.set(file, mediaUrl)
  return { mediaUrl, mediaType: broadcastMediaType(mimeType) }
}

/** What is being written in a conversation, and its ways out. `onSent`: a message has gone. */
export function useComposer(page: ConversationThreadPage, account: AccountContext, onSent: () => void) {
  const { conversation } = page
  const { id, channel } = conversation
  const { user } = useAuth()
  const isMail = channel === 'EMAIL'
  const { text, write, clearSent } = useDraftText(id, account, !isMail && channel !== 'SMS')
  const [draftPreference, setDraftPreference] = useState<string | null>()
  const [subject, setSubject] = useState(DEFAULT_SUBJECT)
  const [replyToId, setReplyToId] = useState<string>()
  const [file, setFile] = useState<PickedFile | null>(null)
  const [uploading, setUploading] = useState(false)
  const isUploading = useRef(false)
  const sending = useIsSending(id)
  const state = composerOf(page, user, draftPreference)

  useEffect(() => {
    if (!isMail) return
    const restore = async () => {
      const mail = await mailOfDraft(id, account)
      // Unless somebody was quicker.
      setSubject((now) => (mail?.subject !== undefined && now === DEFAULT_SUBJECT ? mail.subject : now))
      setReplyToId((now) => now ?? mail?.replyToId)
    }
    restore().catch(showError)
  }, [id, isMail, account])

  /** True when the message was accepted. */
  async function send(message: Outgoing): Promise<boolean> {
    if (!state.canWrite || isSending(id)) return false
    try {
      await sendMessage(conversation, message, { subject, replyToId }, account)
    } catch (error) {
      const way = wayOut(error, channel, message)
      if (way === 'draft') {
        setDraftPreference(conversation.lastInboundAt ?? null)
        toast.info('Your draft is ready to open in WhatsApp.')
      } else if (way) {
        alert('Free-only messaging', 'Send the saved draft in WhatsApp Business.', [
          { text: 'Cancel', style: 'cancel' },
          { text: 'Open WhatsApp', onPress: () => openOutside(way.draftUrl) },
        ])
      } else showError(error)
      return false
    }
    // Only what was sent goes: a template leaves the text that is being written.
    clearSent(message.text)
    setReplyToId(undefined)
    if (state.isWhatsApp && (message.mediaUrl || message.text?.includes('https://')))
      for (const topic of ['lead', 'leads', 'kanban'] as const)
        void queryClient.invalidateQueries({ queryKey: [topic] })
    onSent()
    return true
  }

  async function sendFile(chosen: PickedFile) {
    const media = await uploadOnce(chosen)
    assertAccountContext(account)
    const caption = text.trim()
    if (await send(caption ? { text: caption, ...media } : media)) setFile(null)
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
    setReplyToId(messageId)
    setSubject(replySubject(meta?.subject))
  }

  return {
    ...state,
    text,
    write,
    sending,
    send,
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
    subject,
    setSubject,
    replyTo,
  }
}
export type Composer = ReturnType<typeof useComposer>
