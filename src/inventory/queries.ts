import { useQuery } from '@tanstack/react-query'
import { hasDelegatedAccess, type InventoryRecord, inventoryAccessRefreshInterval, path } from '@/domain'
import { useAuth } from '@/session/auth'
import { api } from '@/session/client'
import { INVENTORY_KEYS } from '@/session/queryKeys'
import { useApiMutation } from '@/ui'

/** One record; the key stands for it whoever shows it. */
export const inventoryRecordKey = (id: string) => ['ledger-item', id] as const

export const useInventoryRecord = (id: string, enabled = true) =>
  useQuery({
    queryKey: inventoryRecordKey(id),
    queryFn: () => api<InventoryRecord>(path`/inventory/${id}`),
    enabled: enabled && !!id,
    // An agent's access to the details ends by the clock.
    refetchInterval: ({ state }) => (state.data ? inventoryAccessRefreshInterval([state.data]) : false),
  })

/** A folder that the firm named itself. Records are filed in a SECTOR folder by its label, in a CUSTOM one by its id. */
export interface InventoryFolderDefinition {
  id: string
  kind: 'SECTOR' | 'CUSTOM'
  label: string
}

/** Stays without data for those who may not see the stock. */
export function useInventoryFolderDefinitions(enabled = true) {
  const { user } = useAuth()
  const firm = user?.organizationId ?? user?.organization?.id
  return useQuery({
    queryKey: ['inventory-folder-definitions', firm, user?.id],
    queryFn: () => api<InventoryFolderDefinition[]>('/inventory/folder-definitions'),
    enabled: enabled && !!firm && hasDelegatedAccess(user, 'inventory', 'view'),
  })
}

type NewFolder = Pick<InventoryFolderDefinition, 'kind' | 'label'>

export const useCreateFolder = () =>
  useApiMutation(
    (folder: NewFolder, account) =>
      api<InventoryFolderDefinition>('/inventory/folder-definitions', {
        body: folder,
        ownerContext: account,
      }),
    {
      invalidate: [
        ['inventory-folder-definitions'],
        ['inventory-folders'],
        ['inventory-folder-items'],
        ['ledger-sectors'],
      ],
    },
  )

/** `onArchived` runs before anything is fetched again, so that the record's own page can close first. */
export const useArchiveRecord = (onArchived?: () => void) =>
  useApiMutation(
    async (id: string, account) => {
      await api(path`/inventory/${id}`, { method: 'DELETE', ownerContext: account })
      onArchived?.()
    },
    {
      confirm: {
        title: 'Archive property?',
        message: 'Any public listing will be withdrawn.',
        yes: 'Archive',
      },
      success: 'Property archived',
      invalidate: [...INVENTORY_KEYS, ['ledger-sectors'], ['inventory-folder-definitions']],
    },
  )
