import { path, type VisitShortlistInput } from '@/domain'
import { patch } from '@/session/client'
import { useApiMutation } from '@/ui'
import { reviewReminders, VISIT_KEYS } from '../queries'
import type { SiteVisit } from '../records'

export const useSaveShortlist = ({ id, updatedAt }: SiteVisit) =>
  useApiMutation(
    (propertyIds: string[]) => {
      const body: VisitShortlistInput = { propertyIds, expectedUpdatedAt: updatedAt }
      return patch(path`/visits/${id}/shortlist`, body)
    },
    { success: 'Shortlist saved', invalidate: VISIT_KEYS, onSuccess: reviewReminders },
  )
