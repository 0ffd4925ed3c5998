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

/** By which one sees whether the saved checklist is still the one that a draft began with. */
const baseOf = (kind: InspectionKind, values: InspectionValues) =>
  JSON.stringify(inspectionBody(kind, values))

type Draft = { values: InspectionValues; base: string }

/** Rows get new ids: those of an earlier run may be taken. */
function draftOf(kept: string): Draft | undefined {
  if (!kept) return
  const { values, base } = JSON.parse(kept) as Draft
  const renewed = <Row>(row: Row) => ({ ...row, id: newId() })
  const rooms = values.rooms.map((room) => renewed({ ...room, items: room.items.map(renewed) }))
  return { base, values: { ...values, rooms, deductions: values.deductions.map(renewed) } }
}

interface InspectionFormState extends Draft {
  kind?: InspectionKind
  isEdited: boolean
  /** An unsaved draft was found; `overtaken` when the saved checklist is another one since. */
  restored?: 'current' | 'overtaken'
}

export type InspectionForm = ReturnType<typeof makeInspectionForm>

/**
 * The open checklist. Saved ones that arrive meanwhile never replace what was typed, and `keep` stores that on the
 * phone until the server has it: an empty text when nothing is left to keep.
 */
export function makeInspectionForm(keep: (kind: InspectionKind, draft: string) => void = () => {}) {
  const store = createStore<InspectionFormState>(() => ({
    values: startOf('MOVE_IN', []),
    base: '',
    isEdited: false,
  }))
  const { getState: now, setState: set } = store
  const keepDraft = () => {
    const { kind, values, base } = now()
    if (kind) keep(kind, JSON.stringify({ values, base } satisfies Draft))
  }
  /** The next saved checklist is shown as it is. */
  const forget = () => {
    const { kind } = now()
    if (kind) keep(kind, '')
    set({ isEdited: false, base: '', restored: undefined })
  }
  return {
    store,
    isLocked: () => false,
    subscribe: store.subscribe,
    read: () => now().values,
    change: (changes: Changes<InspectionValues>) => {
      const { values } = now()
      const added = typeof changes === 'function' ? changes(values) : changes
      set({ values: { ...values, ...added }, isEdited: true })
      keepDraft()
    },
    load(kind: InspectionKind, saved: readonly Inspection[], kept = '') {
      const isOpen = now().kind === kind
      if (isOpen && now().isEdited) return
      const values = startOf(kind, saved)
      const base = baseOf(kind, values)
      if (isOpen && now().base === base) return
      const draft = isOpen ? undefined : draftOf(kept)
      const restored = draft && (draft.base === base ? 'current' : 'overtaken')
      set({ kind, values, base, ...draft, isEdited: !!draft, restored })
    },
    forget,
    /** The server has these values; what was typed since is still to be saved. */
    settle(kind: InspectionKind, sent: InspectionValues) {
      if (now().values === sent) return forget()
      set({ base: baseOf(kind, sent), restored: undefined })
      keepDraft()
    },
  } satisfies FormFields<InspectionValues> & Record<string, unknown>
}
