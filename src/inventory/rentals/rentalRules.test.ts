import { isCompleteTenancy, tenancyState } from './rentalRules'

const now = Date.parse('2026-03-10T06:00:00Z')

test.each([
  ['ACTIVE', '2026-04-09', '30 दिन बाकी', 'warning'],
  ['ACTIVE', '2026-04-10', '31 दिन बाकी', 'success'],
  ['ACTIVE', '2026-03-10', '0 दिन बाकी', 'warning'],
  ['ACTIVE', '2026-03-09', 'ख़त्म', 'warning'],
  ['ENDED', '2026-04-10', 'ENDED', 'muted'],
])('a tenancy that is %s until %s reads "%s"', (status, endDate, label, color) => {
  expect(tenancyState({ status, endDate }, now)).toEqual({ label, color })
})

test('a tenancy needs a tenant, a rent and both dates', () => {
  const tenancy = { tenantName: 'Asha', rent: '42000.50', startDate: '2026-01-01', endDate: '2026-12-01' }
  expect(isCompleteTenancy(tenancy)).toBe(true)
  for (const gap of [{ tenantName: ' ' }, { rent: '' }, { endDate: '1 Dec' }])
    expect(isCompleteTenancy({ ...tenancy, ...gap })).toBe(false)
})
