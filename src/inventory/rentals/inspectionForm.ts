import {
  amountOf,
  INSPECTION_TEMPLATE,
  type InspectionCondition,
  type InspectionInput,
  readAmount,
} from '@/domain'
import type { FormFields } from '@/drafts/fields'
import type { KeptAs, KeptForm } from '@/drafts/keptForm'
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

/** Without what was left empty; an error names the field that holds no number. */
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
    keys: amountOf('चाबियाँ (गिनती)', values.keys),
    photos: values.photos,
    notes: values.notes || null,
    depositAmount: isMoveOut ? amountOf('Security deposit (₹)', values.deposit) : null,
    deductions: isMoveOut
      ? values.deductions
          .filter(({ reason, amount }) => reason && amount)
          .map(({ reason, amount }) => ({ reason, amount: amountOf('Deduction', amount) ?? 0 }))
      : null,
  }
}

/** What the tenant gets back, also while a reason is still to be written. */
export const refundOf = ({ deposit, deductions }: Pick<InspectionValues, 'deposit' | 'deductions'>) =>
  Math.max(
    0,
    deductions.reduce((rest, { amount }) => rest - (readAmount(amount) ?? 0), readAmount(deposit) ?? 0),
  )

/** What is typed, and the saved checklist that it began with, by which one sees whether that is another one since. */
export interface Checklist {
  values: InspectionValues
  base: string
}

const checklistOf = (kind: InspectionKind, values: InspectionValues): Checklist => ({
  values,
  base: JSON.stringify(inspectionBody(kind, values)),
})

export const NO_CHECKLIST: Checklist = { values: startOf('MOVE_IN', []), base: '' }

export const KEPT_CHECKLIST: KeptAs<Checklist> = {
  /** Rows get new ids: those of an earlier run may be taken. */
  parse(text) {
    const { values, base } = JSON.parse(text) as Checklist
    const renewed = <Row>(row: Row) => ({ ...row, id: newId() })
    const rooms = values.rooms.map((room) => renewed({ ...room, items: room.items.map(renewed) }))
    return { base, values: { ...values, rooms, deductions: values.deductions.map(renewed) } }
  },
}

export type InspectionForm = ReturnType<typeof inspectionForm>

/** The fields of a kept checklist. Saved ones that arrive meanwhile never replace what was typed. */
export function inspectionForm(kind: InspectionKind, kept: KeptForm<Checklist>) {
  const fields: FormFields<InspectionValues> = {
    read: () => kept.read().values,
    subscribe: kept.subscribe,
    isLocked: kept.isLocked,
    change: (changes) =>
      kept.change(({ values, base }) => ({
        values: { ...values, ...(typeof changes === 'function' ? changes(values) : changes) },
        base,
      })),
  }
  return {
    ...fields,
    kept,
    load(saved: readonly Inspection[]) {
      const checklist = checklistOf(kind, startOf(kind, saved))
      if (checklist.base !== kept.read().base) kept.begin(checklist)
    },
    /** The server has these values; what was typed since is still to be saved. */
    settle(sent: InspectionValues) {
      const isAll = fields.read() === sent
      const checklist = checklistOf(kind, sent)
      kept.begin(checklist)
      if (isAll) kept.forget()
      else kept.change({ base: checklist.base })
    },
  }
}
