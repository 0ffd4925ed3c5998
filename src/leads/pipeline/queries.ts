import { useQuery } from '@tanstack/react-query'
import { formatPhone, LEAD_STAGE_LABELS, type LeadStage, labelOf, written } from '@/domain'
import { api } from '@/session/client'
import { liveWhileFocused, queryClient } from '@/session/queryClient'
import { useRealtime } from '@/session/realtime'
import { useApiMutation } from '@/ui'
import { leadKeys, setStage } from '../queries'
import type { PipelineLead } from '../records'

export interface KanbanColumn {
  stage: LeadStage
  label: string
  /** All leads of the stage; `items` may hold fewer. */
  count: number
  items: PipelineLead[]
}

const boardKey = ['kanban'] as const

/** Large, but while nothing has changed the server only confirms it. */
export function useKanban() {
  useRealtime('notification', () => void queryClient.invalidateQueries({ queryKey: boardKey }))
  return useQuery({
    queryKey: boardKey,
    queryFn: () => api<KanbanColumn[]>('/leads/kanban'),
    ...liveWhileFocused,
  })
}

export const useMoveLead = (lead: PipelineLead) =>
  useApiMutation(
    async (stage: LeadStage, account) =>
      (await setStage(lead, { stage }, account)) && labelOf(LEAD_STAGE_LABELS, stage),
    {
      success: (label) => (label ? `${written(lead.name || formatPhone(lead.phone))} → ${label}` : undefined),
      invalidate: leadKeys(lead.id),
    },
  )
