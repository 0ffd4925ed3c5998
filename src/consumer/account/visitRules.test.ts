import { isUpcoming } from './visitRules'

test.each([
  ['SCHEDULED', '2026-12-26T10:00:00Z', true],
  ['CONFIRMED', '2026-12-25T10:00:00Z', false],
  ['CANCELLED', '2026-12-26T10:00:00Z', false],
] as const)('%s for %s is still to come: %s', (status, scheduledAt, expected) =>
  expect(isUpcoming({ id: '1', status, scheduledAt }, Date.parse('2026-12-25T12:00:00Z'))).toBe(expected),
)
