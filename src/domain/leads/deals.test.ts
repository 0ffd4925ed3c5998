import { collectedShare, dealCommission, dealTotals } from './deals'

const deal = { status: 'CLOSED', dealValue: 55_050 } as const

test.each([
  [
    'a fixed 0 goes before a percentage',
    { commissionAmount: 0, commissionPct: 2, commissionReceived: 9 },
    0,
    0,
  ],
  ['neither amount nor percentage', {}, 0, 0],
  ['half a rupee goes up', { commissionPct: 1, commissionReceived: 551 }, 551, 100],
  [
    'also where the engine holds a little less',
    { dealValue: 1250, commissionPct: 2.28, commissionReceived: 29 },
    29,
    100,
  ],
  ['more than asked is all of it', { commissionAmount: 1000, commissionReceived: 1200 }, 1000, 100],
  ['half', { commissionAmount: 1000, commissionReceived: 500 }, 1000, 50],
])('%s', (_, money, commission, share) => {
  expect(dealCommission({ ...deal, ...money })).toBe(commission)
  expect(collectedShare({ ...deal, ...money })).toBe(share)
})

test('the total is the sum of the amounts that the deals show; open and cancelled ones count nowhere', () => {
  const odd = { ...deal, commissionPct: 1 }
  const totals = dealTotals([odd, odd, { ...odd, status: 'OPEN' }, { ...odd, status: 'CANCELLED' }])
  expect(totals).toEqual({ count: 2, value: 110_100, earned: 1102, received: 0, pending: 1102 })
  expect(dealTotals([{ ...odd, commissionReceived: 600 }]).pending).toBe(0)
})
