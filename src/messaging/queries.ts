import { useQuery } from '@tanstack/react-query'
import { api } from '@/session/client'
import type { WhatsAppTemplate } from './records'

/* What several pages ask for. */

/** The templates that may be sent. */
export const useApprovedTemplates = (enabled = true) =>
  useQuery({
    queryKey: ['wa-templates'],
    queryFn: () => api<WhatsAppTemplate[]>('/whatsapp/templates'),
    enabled,
    select: (templates) => templates.filter(({ status }) => !status || status === 'APPROVED'),
  })
