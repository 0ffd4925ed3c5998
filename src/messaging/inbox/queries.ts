import { useQuery } from '@tanstack/react-query'
import { api, qs } from '@/session/client'
import { useCountedPages } from '@/session/paging'
import { queryClient } from '@/session/queryClient'
import { useRealtime } from '@/session/realtime'
import type { Conversation } from '../records'
import type { Channel } from './channels'

type ConversationPage = { items: Conversation[]; total?: number; totalPages: number }

const EVERY_15_SECONDS = 15_000

export function useConversations(channel: Channel, search: string) {
  const list = useCountedPages<ConversationPage>({
    queryKey: ['conversations', 'pages', channel, search],
    queryFn: (page) =>
      api(`/whatsapp/conversations${qs({ channel, q: search, paginated: true, page, pageSize: 50 })}`),
    refetchInterval: EVERY_15_SECONDS,
  })
  const renew = () => {
    // The other channels are fetched when somebody looks at them.
    void queryClient.invalidateQueries({ queryKey: ['conversations'], refetchType: 'none' })
    void list.refresh()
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
