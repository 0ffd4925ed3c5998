import { type EnquiryInput, enquirySchema } from '@/domain'
import { api } from '@/session/client'
import { readSetting, saveSetting } from '@/session/database'
import type { RequestKeys } from '@/session/requestKeys'
import type { AccountContext } from '@/session/store'
import { useApiMutation } from '@/ui'
import type { ChatThreadSummary } from './queries'

type ChatStart = { organizationId: string; listingId?: string; message: string }

/** Gives the conversation with the firm. It opens with the message, which is sent only once for each home. */
async function startChat(body: ChatStart, ownerContext: AccountContext): Promise<string> {
  const name = ['chat', ownerContext.userId, body.organizationId, body.listingId].join(' ')
  const known = await readSetting(name).catch(() => null)
  if (known) {
    const threads = await api<ChatThreadSummary[]>('/chat/threads', { ownerContext })
    if (threads.some(({ id }) => id === known)) return known
  }
  const { id } = await api<{ id: string }>('/chat/start', { body, ownerContext })
  await saveSetting(name, id).catch(() => {})
  return id
}

export const useStartChat = () => useApiMutation(startChat, { invalidate: [['chat-threads']] })

/** Anyone may ask. What is plainly wrong is told without a call. */
export const useSendEnquiry = (success: string, keys?: RequestKeys) =>
  useApiMutation(
    (enquiry: EnquiryInput, ownerContext) => {
      enquirySchema.parse(enquiry)
      return api('/enquiries', { body: enquiry, ownerContext })
    },
    { success, invalidate: [['enquiries']], keys },
  )
