import { useState } from 'react'
import { createStore } from 'zustand'
import type { InventoryRecord } from '@/domain'

/** Which records of a list are selected. Each card reads its own part, so that a tap redraws one card. */
export type Selection = { on: boolean; ids: readonly string[] }

let made = 0
function createSelection() {
  const store = createStore<Selection>(() => ({ on: false, ids: [] }))
  // The key is for what must begin afresh with the selection.
  return { store, key: made++ }
}
export type SelectionStore = ReturnType<typeof createSelection>

/** A selection belongs to what the list shows: when any part of the scope is replaced, it ends. */
export function useSelection(...scope: readonly unknown[]): SelectionStore {
  const [held, setHeld] = useState(() => ({ scope, selection: createSelection() }))
  if (scope.every((part, index) => part === held.scope[index])) return held.selection
  const next = { scope, selection: createSelection() }
  setHeld(next)
  return next.selection
}

/** The ids that a bulk change may touch. */
export const editableIds = (items: readonly InventoryRecord[]): string[] =>
  items.filter(({ canEdit }) => canEdit !== false).map(({ id }) => id)
