import {
  inspectionBody,
  makeInspectionForm,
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

test("a tenant's confirmation replaces no typed edits; an own save and another kind load anew", () => {
  const form = makeInspectionForm()
  form.load('MOVE_IN', [moveIn])
  form.change({ notes: 'Three keys' })
  const confirmed = { ...moveIn, tenantConfirmedAt: '2026-03-10T06:00:00Z' }
  form.load('MOVE_IN', [confirmed])
  expect(form.read().notes).toBe('Three keys')

  const sent = form.read()
  form.change({ keys: '4' })
  form.settle('MOVE_IN', sent)
  form.load('MOVE_IN', [confirmed])
  expect(form.read()).toMatchObject({ notes: 'Three keys', keys: '4' })

  form.settle('MOVE_IN', form.read())
  form.load('MOVE_IN', [confirmed])
  expect(form.read()).toMatchObject({ notes: 'Two keys of the main door', keys: '3' })
  form.change({ keys: '5' })
  form.load('MOVE_OUT', [confirmed])
  expect(form.read()).toMatchObject({ notes: '', keys: '3' })
})

test('what was not saved is there at the next visit, and says so when the saved checklist is another one', () => {
  let kept = ''
  const open = (saved: Inspection) => {
    const form = makeInspectionForm((_kind, draft) => {
      kept = draft
    })
    form.load('MOVE_IN', [saved], kept)
    return form
  }
  open(moveIn).change({ notes: 'Three keys' })
  expect(open(moveIn).store.getState()).toMatchObject({
    restored: 'current',
    values: { notes: 'Three keys' },
  })

  const form = open({ ...moveIn, keys: 9 })
  expect(form.store.getState()).toMatchObject({ restored: 'overtaken', values: { notes: 'Three keys' } })
  form.settle('MOVE_IN', form.read())
  expect(kept).toBe('')
})
