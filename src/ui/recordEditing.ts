import { useState } from 'react'
import { createStore } from '@/device/createStore'
import { ApiError } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { useRecentPresses } from './ChangeGuard'

/* For sheets and short forms that edit a record, which colleagues may change at the same time. */

const OUTDATED_STATUSES = [403, 404, 409]

/** Whether a write failed because the page's record is outdated: deleted, closed to the user, or changed by others. */
export const isOutdatedRecord = (error: unknown): boolean =>
  error instanceof ApiError && OUTDATED_STATUSES.includes(error.status)

/** How often `reloadPage` has run. */
const useReloads = createStore(() => ({ count: 0 }))

/**
 * Refetches all queries on screen, and then updates the records in `useSelectedRecord`. `useApiMutation` calls it after
 * an error for which `isOutdatedRecord` is true.
 */
export async function reloadPage(): Promise<void> {
  await queryClient.refetchQueries({ type: 'active' }, { cancelRefetch: false })
  useReloads.setState(({ count }) => ({ count: count + 1 }))
}

/**
 * Holds the record of a list that a sheet is open for: `const [editing, setEditing] = useSelectedRecord(items)`. Use it
 * instead of `useState`. Which version it holds:
 *
 * - Opened: the list's current version.
 * - Changed by a colleague: still the opened version, so that the server can reject a write that is based on it.
 * - Write rejected as outdated: the list's newest version, so that the next press works.
 * - Write succeeded: the list's newest version, for the same reason.
 * - Response lost: still the opened version, as the retry has to send the same content.
 */
export function useSelectedRecord<Item extends { id: string }>(items: readonly Item[] | undefined) {
  const reloadCount = useReloads(({ count }) => count)
  const [selected, setSelected] = useState<{ item: Item; reloadCount: number } | null>(null)
  // `useApiMutation` registers a press with the id of its row only once the write has succeeded.
  const hasSucceeded = useRecentPresses(({ presses }) =>
    presses.some(({ record }) => record === selected?.item.id),
  )
  const select = (item: Item | null) => setSelected(item && { item, reloadCount })
  const newest = items?.find(({ id }) => id === selected?.item.id) ?? selected?.item
  if (selected && newest) {
    const wasRejected = selected.reloadCount !== reloadCount
    const wasSaved = hasSucceeded && selected.item !== newest
    // Setting the state while rendering makes React render again before it shows the old version.
    if (wasRejected || wasSaved) select(newest)
  }
  return [selected?.item ?? null, select] as const
}

/**
 * The state of a short form that edits a record: `const [fields, change, changes, dropSaved] = useRecordForm(latest)`.
 *
 * - `fields`: the record's latest values with the user's changes on top, also after a colleague has changed the record.
 * - `change({ name })`: changes fields.
 * - `changes`: only the fields that the user has changed. Each is dropped once the record has the same value.
 * - `dropSaved(saved)`: drops the changes that a save has sent, before the record is refetched.
 */
export function useRecordForm<Fields extends object>(latest: Fields) {
  const [changes, setChanges] = useState<Partial<Fields>>({})
  const withoutSaved = (all: Partial<Fields>, saved: Partial<Fields>) => {
    const unsaved = Object.entries(all).filter(([name, value]) => value !== saved[name as keyof Fields])
    return Object.fromEntries(unsaved) as Partial<Fields>
  }
  const unsaved = withoutSaved(changes, latest)
  // Set while rendering, as above.
  if (Object.keys(unsaved).length < Object.keys(changes).length) setChanges(unsaved)
  const change = (more: Partial<Fields>) => setChanges((now) => ({ ...now, ...more }))
  const dropSaved = (saved: Partial<Fields>) => setChanges((now) => withoutSaved(now, saved))
  return [{ ...latest, ...changes }, change, changes, dropSaved] as const
}
