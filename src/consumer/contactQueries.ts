import { useState } from 'react'
import { type EnquiryInput, enquirySchema } from '@/domain'
import { api } from '@/session/client'
import { requestKeys } from '@/session/requestKeys'
import { useApiMutation } from '@/ui'

type ChatStart = { organizationId: string; listingId?: string; message: string }

/** Gives the conversation with the firm, a new one or the one there was. */
export const useStartChat = () =>
  useApiMutation(
    (body: ChatStart, ownerContext) => api<{ id: string }>('/chat/start', { body, ownerContext }),
    { invalidate: [['chat-threads']] },
  )

/** Anyone may ask. What is plainly wrong is told without a call. */
export const useSendEnquiry = (success: string) => {
  const [ids] = useState(requestKeys)
  return useApiMutation(
    (enquiry: EnquiryInput, ownerContext) => {
      enquirySchema.parse(enquiry)
      // Sent once more after a lost answer, it is still one enquiry.
      const headers = { 'Idempotency-Key': ids.of(JSON.stringify(enquiry)) }
      return api('/enquiries', { body: enquiry, headers, ownerContext })
    },
    { success, invalidate: [['enquiries']], onSuccess: ids.forget },
  )
}
