import { useQueries, useQuery } from '@tanstack/react-query'
import { api, qs } from '@/session/client'
import { useCountedPages } from '@/session/paging'
import { queryClient } from '@/session/queryClient'
import { useRealtime } from '@/session/realtime'
import { UNSENT_KEY, unsentConversations } from '../outgoing'
import type { Conversation } from '../records'
import { CHANNEL_OPTIONS, type Channel } from './channels'

type ConversationPage = { items: Conversation[]; total?: number; totalPages: number }

const EVERY_15_SECONDS = 15_000
const EVERY_MINUTE = 60_000

const fetchPage = (channel: Channel, page: number, q?: string) =>
  api<ConversationPage>(`/whatsapp/conversations${qs({ channel, q, paginated: true, page, pageSize: 50 })}`)

const unreadKey = ['conversations', 'unread'] as const

/** How many messages nobody has read, in each channel's latest conversations. */
export function useUnreadCounts(): (number | undefined)[] {
  const replies = useQueries({
    queries: CHANNEL_OPTIONS.map(({ value: channel }) => ({
      queryKey: [...unreadKey, channel],
      queryFn: () => fetchPage(channel, 1),
      refetchInterval: EVERY_MINUTE,
    })),
  })
  return replies.map(({ data }) => data?.items.reduce((sum, { unreadCount = 0 }) => sum + unreadCount, 0))
}

/** The ids of the conversations in which something waits that has not gone out. */
export const useUnsent = (): string[] => {
  const { data = [] } = useQuery({ queryKey: UNSENT_KEY, queryFn: unsentConversations, staleTime: 0 })
  return data
}

export function useConversations(channel: Channel, search: string) {
  const list = useCountedPages<ConversationPage>({
    queryKey: ['conversations', 'pages', channel, search],
    queryFn: (page) => fetchPage(channel, page, search),
    refetchInterval: EVERY_15_SECONDS,
  })
  const renew = () => {
    // The other channels are fetched when somebody looks at them.
    void queryClient.invalidateQueries({ queryKey: ['conversations'], refetchType: 'none' })
    void list.refresh()
    void queryClient.invalidateQueries({ queryKey: unreadKey })
  }
  useRealtime('wa:message', renew)
  useRealtime('chat:message', renew)
  useRealtime('wa:read', renew)
  useRealtime('chat:read', renew)
  useRealtime('wa:conversation_deleted', renew)
  return list
}

export const useWhatsAppStatus = (enabled: boolean) =>
  useQuery({
    queryKey: ['wa-status'],
    queryFn: () => api<{ connected: boolean }>('/whatsapp/status'),
    staleTime: 60_000,
    enabled,
  })
