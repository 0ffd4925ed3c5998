import { createStore } from 'zustand'
import { INSPECTION_TEMPLATE, type InspectionCondition, type InspectionInput } from '@/domain'
import type { Changes, FormFields } from '@/drafts/fields'
import type { Inspection } from './queries'

export type InspectionKind = InspectionInput['kind']

/** Rooms, items and deductions keep their `id` when one above them is removed. */
export interface RoomItem {
  id: number
  name: string
  condition: InspectionCondition
  note: string
}
export interface Room {
  id: number
  name: string
  items: RoomItem[]
}
export interface Deduction {
  id: number
  reason: string
  amount: string
}

/** A checklist as it is typed: amounts are text. */
export interface InspectionValues {
  rooms: Room[]
  keys: string
  electricity: string
  water: string
  gas: string
  notes: string
  deposit: string
  deductions: Deduction[]
  photos: string[]
}

let lastId = 0
const newId = () => {
  lastId += 1
  return lastId
}

export const newItem = (): RoomItem => ({ id: newId(), name: '', condition: 'GOOD', note: '' })
export const newRoom = (rooms: readonly Room[]): Room => ({
  id: newId(),
  name: `Room ${rooms.length + 1}`,
  items: [newItem()],
})
export const newDeduction = (): Deduction => ({ id: newId(), reason: '', amount: '' })

const textOf = (value?: number | null) => (value == null ? '' : String(value))

/** What was saved of this kind. A new move-out goes through the rooms as they were at the move-in. */
export function startOf(kind: InspectionKind, saved: readonly Inspection[]): InspectionValues {
  const current = saved.find((each) => each.kind === kind)
  const base = current ?? saved.find((each) => each.kind === 'MOVE_IN')
  const { meters, notes, depositAmount, deductions, photos } = current ?? {}
  return {
    rooms: (base?.rooms ?? INSPECTION_TEMPLATE).map(({ name, items }) => ({
      id: newId(),
      name,
      items: items.map((item) => ({ ...item, id: newId(), note: item.note ?? '' })),
    })),
    keys: textOf(base?.keys),
    electricity: meters?.electricity ?? '',
    water: meters?.water ?? '',
    gas: meters?.gas ?? '',
    notes: notes ?? '',
    deposit: textOf(depositAmount),
    deductions: (deductions ?? []).map(({ reason, amount }) => ({
      id: newId(),
      reason,
      amount: String(amount),
    })),
    photos: photos ?? [],
  }
}

const numberOrNull = (text: string) => (text ? Number(text) : null)

/** Without what was left empty. */
export function inspectionBody(kind: InspectionKind, values: InspectionValues): InspectionInput {
  const { electricity, water, gas } = values
  const meters = Object.entries({ electricity, water, gas }).filter(([, reading]) => reading)
  const isMoveOut = kind === 'MOVE_OUT'
  return {
    kind,
    rooms: values.rooms
      .filter(({ name }) => name.trim())
      .map(({ name, items }) => ({
        name,
        items: items
          .filter((item) => item.name.trim())
          .map(({ id: _, note, ...item }) => ({ ...item, note: note || null })),
      })),
    meters: Object.fromEntries(meters),
    keys: numberOrNull(values.keys),
    photos: values.photos,
    notes: values.notes || null,
    depositAmount: isMoveOut ? numberOrNull(values.deposit) : null,
    deductions: isMoveOut
      ? values.deductions
          .filter(({ reason, amount }) => reason && amount)
          .map(({ reason, amount }) => ({ reason, amount: Number(amount) }))
      : null,
  }
}

/** What the tenant gets back, also while a reason is still to be written. */
export const refundOf = ({ deposit, deductions }: Pick<InspectionValues, 'deposit' | 'deductions'>) =>
  Math.max(0, Number(deposit) - deductions.reduce((sum, { amount }) => sum + Number(amount), 0))

export type InspectionForm = ReturnType<typeof makeInspectionForm>

/** The open checklist. Saved ones that arrive meanwhile never replace what was typed. */
export function makeInspectionForm() {
  const store = createStore<{ kind?: InspectionKind; values: InspectionValues; isEdited: boolean }>(() => ({
    values: startOf('MOVE_IN', []),
    isEdited: false,
  }))
  const { getState: now, setState: set } = store
  return {
    store,
    isLocked: () => false,
    subscribe: store.subscribe,
    read: () => now().values,
    change: (changes: Changes<InspectionValues>) => {
      const { values } = now()
      const added = typeof changes === 'function' ? changes(values) : changes
      set({ values: { ...values, ...added }, isEdited: true })
    },
    load(kind: InspectionKind, saved: readonly Inspection[]) {
      if (now().kind === kind && now().isEdited) return
      set({ kind, values: startOf(kind, saved), isEdited: false })
    },
    /** The server has these values: it may show them as it keeps them, if nothing was changed since. */
    settle: (sent: InspectionValues) => now().values === sent && set({ isEdited: false }),
  } satisfies FormFields<InspectionValues> & Record<string, unknown>
}
