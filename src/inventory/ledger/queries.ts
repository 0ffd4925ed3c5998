import { useQuery } from '@tanstack/react-query'
import { api } from '@/session/client'
import type { InventoryStats, SectorCount } from '../queries'

export const useInventoryStats = () =>
  useQuery({ queryKey: ['ledger-stats'], queryFn: () => api<InventoryStats>('/inventory/stats') })

export const useSectors = () =>
  useQuery({ queryKey: ['ledger-sectors'], queryFn: () => api<SectorCount[]>('/inventory/sectors') })
