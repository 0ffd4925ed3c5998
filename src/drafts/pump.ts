import type { QueryKey } from '@tanstack/react-query'
import { onAppState } from '@/device/appState'
import type { Role } from '@/domain'
import { errorMessage } from '@/session/client'
import { onConnectionBack } from '@/session/connection'
import { queryClient } from '@/session/queryClient'
import { INVENTORY_KEYS, LEAD_LIST_KEYS, REQUIREMENT_KEYS } from '@/session/queryKeys'
import { toast } from '@/ui/toast'
import { type DraftSyncResult, endWaits, syncDrafts } from './sync'

const PASS_EVERY_MS = 15_000
const OWNER_KEYS: QueryKey[] = [['owner-properties']]

/** The cached server data that a pass may have made old. */
function staleKeys(role: Role, result?: DraftSyncResult): QueryKey[] {
  const keys: QueryKey[] = [['local-drafts']]
  if (result?.inventoryChanged) keys.push(...(role === 'PROPERTY_OWNER' ? OWNER_KEYS : INVENTORY_KEYS))
  if (result?.requirementsChanged) keys.push(...REQUIREMENT_KEYS)
  if (result?.leadIds.length) {
    keys.push(
      ['follow-ups'],
      ['visits'],
      ['broker-today'],
      ...LEAD_LIST_KEYS,
      ...result.leadIds.map((id) => ['lead', id] as const),
    )
  }
  return keys
}

/**
 * Sends queued rows now, every 15 seconds, at every return to the foreground and as soon as the connection is back,
 * until the stop function runs.
 */
export function startDraftPump(role: Role): () => void {
  let active = true
  let shownFailure: string | null = null

  async function pump(begin?: () => Promise<void>) {
    try {
      await begin?.()
      const result = await syncDrafts()
      if (!active) return
      await Promise.all(
        staleKeys(role, result).map((queryKey) => queryClient.invalidateQueries({ queryKey })),
      )
    } catch (error) {
      const message = errorMessage(error)
      // A lasting failure is announced once, not every 15 seconds.
      if (!active || message === shownFailure) return
      shownFailure = message
      toast.error(message)
    }
  }

  // Whoever opens the app needn't wait for the time that an earlier run has set.
  void pump(endWaits)
  const timer = setInterval(() => void pump(), PASS_EVERY_MS)
  const stopListening = onAppState((foreground) => {
    if (foreground) void pump()
  })
  const stopWaiting = onConnectionBack(() => void pump(endWaits))
  return () => {
    active = false
    clearInterval(timer)
    stopWaiting()
    stopListening()
  }
}
