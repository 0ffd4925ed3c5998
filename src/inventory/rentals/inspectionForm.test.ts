import { readInboxDraft } from '@/drafts/inboxDrafts'
import { keptForm } from '@/drafts/keptForm'
import { authStore, type Session } from '@/session/store'
import {
  type InspectionForm,
  inspectionBody,
  inspectionForm,
  KEPT_CHECKLIST,
  NO_CHECKLIST,
  newDeduction,
  newItem,
  refundOf,
  startOf,
} from './inspectionForm'
import type { Inspection } from './queries'

const moveIn: Inspection = {
  kind: 'MOVE_IN',
  rooms: [{ name: 'Hall', items: [{ name: 'Fan', condition: 'OK', note: 'Slow' }] }],
  meters: { electricity: '4821' },
  keys: 3,
  photos: ['https://photos.example/1.jpg'],
  notes: 'Two keys of the main door',
  url: 'https://pages.example/1',
  pdfUrl: 'https://pages.example/1/pdf',
}

test('a new move-out has the rooms and keys of the move-in, and nothing else of it', () => {
  expect(inspectionBody('MOVE_OUT', startOf('MOVE_OUT', [moveIn]))).toEqual({
    kind: 'MOVE_OUT',
    rooms: moveIn.rooms,
    meters: {},
    keys: 3,
    photos: [],
    notes: null,
    depositAmount: null,
    deductions: [],
  })
})

test('what has no name is not sent; a deduction without a reason lowers the refund only', () => {
  const values = startOf('MOVE_OUT', [moveIn])
  values.rooms[0]!.items.push(newItem())
  values.rooms.push({ id: 0, name: ' ', items: [{ ...newItem(), name: 'Lamp' }] })
  values.deposit = '50000'
  values.deductions = [
    { ...newDeduction(), reason: 'Paint', amount: '5000' },
    { ...newDeduction(), amount: '2000' },
  ]
  expect(refundOf(values)).toBe(43_000)
  expect(refundOf({ ...values, deposit: '6000' })).toBe(0)
  const body = inspectionBody('MOVE_OUT', values)
  expect(body.rooms).toEqual(moveIn.rooms)
  expect(body).toMatchObject({ depositAmount: 50_000, deductions: [{ reason: 'Paint', amount: 5000 }] })
  expect(inspectionBody('MOVE_IN', values)).toMatchObject({ depositAmount: null, deductions: null })
})

const open = (name: string, saved: Inspection) => {
  const form = inspectionForm('MOVE_IN', keptForm(name, NO_CHECKLIST, KEPT_CHECKLIST))
  form.load([saved])
  return form
}

test("a tenant's confirmation replaces no typed edits; after an own save the saved checklist is shown", () => {
  const form = open('confirmed', moveIn)
  form.change({ notes: 'Three keys' })
  const confirmed = { ...moveIn, tenantConfirmedAt: '2026-03-10T06:00:00Z' }
  form.load([confirmed])
  expect(form.read().notes).toBe('Three keys')

  const sent = form.read()
  form.change({ keys: '4' })
  form.settle(sent)
  form.load([{ ...confirmed, notes: 'Three keys' }])
  expect(form.read()).toMatchObject({ notes: 'Three keys', keys: '4' })

  form.settle(form.read())
  form.load([confirmed])
  expect(form.read()).toMatchObject({ notes: 'Two keys of the main door', keys: '3' })
})

test('what was not saved is there at the next visit, and says so when the saved checklist is another one', async () => {
  const signIn = () =>
    authStore.set({
      accessToken: 'a',
      refreshToken: 'r',
      user: { id: 'u-1', role: 'BROKER_AGENT' },
    } as Session)
  const visit = async (saved: Inspection) => {
    await signIn()
    const form = open('lease', saved)
    form.kept.open()
    await readInboxDraft('lease')
    return form
  }
  const isCurrent = ({ kept }: InspectionForm) => kept.read().base === kept.store.getState().start.base

  const first = await visit(moveIn)
  first.change({ notes: 'Three keys' })
  await readInboxDraft('lease')
  await authStore.set(null)
  const second = await visit(moveIn)
  expect([second.read().notes, isCurrent(second)]).toEqual(['Three keys', true])
  await authStore.set(null)
  const third = await visit({ ...moveIn, keys: 9 })
  expect([third.read().notes, isCurrent(third)]).toEqual(['Three keys', false])
  third.settle(third.read())
  expect(await readInboxDraft('lease')).toBe('')
})
