import { isUpcoming, visitTime } from './visitRules'

test('a visit is told by the clocks of India', () => {
  expect(visitTime('2026-12-25T19:35:00.000Z')).toMatch(/^Sat, 26 Dec,? 1:05\sam$/)
  expect(visitTime('soon')).toBe('—')
})

test.each([
  ['SCHEDULED', '2026-12-26T10:00:00Z', true],
  ['CONFIRMED', '2026-12-25T10:00:00Z', false],
  ['CANCELLED', '2026-12-26T10:00:00Z', false],
] as const)('%s for %s is still to come: %s', (status, scheduledAt, expected) =>
  expect(isUpcoming({ id: '1', status, scheduledAt }, Date.parse('2026-12-25T12:00:00Z'))).toBe(expected),
)
