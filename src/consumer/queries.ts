import { useQuery } from '@tanstack/react-query'
import { type EnquiryInput, enquirySchema } from '@/domain'
import { api } from '@/session/client'
import { useApiMutation } from '@/ui'

const EVERY_MINUTE = 60_000

/** A conversation between the signed-in user and a firm. */
export interface ChatThreadSummary {
  id: string
  organization?: { name: string; logoUrl?: string | null; verification?: string } | null
  lastMessageAt?: string | null
  lastPreview?: string | null
  /** When the user wrote last: inbound as the firm sees it. */
  lastInboundAt?: string | null
}

export const chatThreadsKey = ['chat-threads'] as const

export const useChatThreads = (enabled: boolean) =>
  useQuery({
    queryKey: chatThreadsKey,
    queryFn: () => api<ChatThreadSummary[]>('/chat/threads'),
    enabled,
    refetchInterval: EVERY_MINUTE,
  })

/** How many notifications wait for the signed-in user. */
export function useUnreadNotifications(enabled: boolean): number {
  const { data } = useQuery({
    queryKey: ['notifications'],
    queryFn: () => api<{ unreadCount: number }>('/me/notifications'),
    enabled,
    refetchInterval: EVERY_MINUTE,
  })
  return data?.unreadCount ?? 0
}

type ChatStart = { organizationId: string; listingId?: string; message: string }

/** Gives the conversation with the firm, a new one or the one there was. */
export const useStartChat = () =>
  useApiMutation(
    (body: ChatStart, ownerContext) => api<{ id: string }>('/chat/start', { body, ownerContext }),
    { invalidate: [['chat-threads']] },
  )

/** Anyone may ask. What is plainly wrong is told without a call. */
export const useSendEnquiry = (success: string) =>
  useApiMutation(
    (enquiry: EnquiryInput, ownerContext) => {
      enquirySchema.parse(enquiry)
      return api('/enquiries', { body: enquiry, ownerContext })
    },
    { success, invalidate: [['enquiries']] },
  )
