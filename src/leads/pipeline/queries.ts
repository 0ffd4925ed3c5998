import { useQuery } from '@tanstack/react-query'
import { LEAD_STAGE_LABELS, type LeadStage, labelOf, path, written } from '@/domain'
import { api, patch } from '@/session/client'
import { useApiMutation } from '@/ui'
import { leadKeys } from '../queries'
import type { PipelineLead } from '../records'

export interface KanbanColumn {
  stage: LeadStage
  label: string
  /** All leads of the stage; `items` may hold fewer. */
  count: number
  items: PipelineLead[]
}

export const useKanban = () =>
  useQuery({ queryKey: ['kanban'], queryFn: () => api<KanbanColumn[]>('/leads/kanban') })

export const useMoveLead = ({ id, name, phone }: PipelineLead) =>
  useApiMutation(
    async (stage: LeadStage) => {
      await patch(path`/leads/${id}/stage`, { stage })
      return labelOf(LEAD_STAGE_LABELS, stage)
    },
    { success: (label) => `${written(name || phone)} → ${label}`, invalidate: leadKeys(id) },
  )
