import { useQuery } from '@tanstack/react-query'
import { api } from '@/session/client'
import { liveWhileFocused } from '@/session/queryClient'
import type { InventoryStats, SectorCount } from '../queries'

export const useInventoryStats = () =>
  useQuery({
    queryKey: ['ledger-stats'],
    queryFn: () => api<InventoryStats>('/inventory/stats'),
    ...liveWhileFocused,
  })

export const useSectors = () =>
  useQuery({ queryKey: ['ledger-sectors'], queryFn: () => api<SectorCount[]>('/inventory/sectors') })
