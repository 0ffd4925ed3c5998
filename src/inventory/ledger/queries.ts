import { useQuery } from '@tanstack/react-query'
import { api } from '@/session/client'
import { liveWhileFocused } from '@/session/queryClient'
import type { InventoryStats, SectorCount } from '../queries'

/** The firm's totals, whatever the filters. */
export const useInventoryStats = () =>
  useQuery({
    queryKey: ['ledger-stats'],
    queryFn: () => api<InventoryStats>('/inventory/stats'),
    ...liveWhileFocused,
  })

/** The sectors in which the firm has properties, with the number of them. */
export const useSectors = () =>
  useQuery({ queryKey: ['ledger-sectors'], queryFn: () => api<SectorCount[]>('/inventory/sectors') })
