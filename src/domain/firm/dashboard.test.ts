import '../base/zodMessages'
import {
  canViewAgentAssignmentDashboard,
  dashboardMonthPeriod,
  dashboardPeriod,
  dashboardQuerySchema,
  performanceQuerySchema,
} from './dashboard'

const firstMessage = (result: { error?: { issues: { message: string }[] } }) =>
  result.error?.issues[0]?.message

test.each([
  [{}, undefined],
  [{ from: '2024-02-30', to: '2024-03-01' }, 'Invalid calendar date'],
  [{ from: '2024-02-01' }, 'Provide both dates'],
  [{ from: '2023-01-01', to: '2024-01-01' }, undefined],
  [{ from: '2023-01-01', to: '2024-01-02' }, 'Choose up to 366 days'],
  [{ from: '2024-01-02', to: '2024-01-01' }, 'Choose up to 366 days'],
])('dashboard dates %j: %p', (query, message) => {
  expect(firstMessage(dashboardQuerySchema.safeParse(query))).toBe(message)
  // The performance report has the same limits, but its custom range requires the dates.
  const customRange = performanceQuerySchema.safeParse({ range: 'CUSTOM', ...query })
  expect(customRange.success).toBe(!message && 'from' in query)
})

test('periods run from midnight to midnight in India', () => {
  // 31 January, 23:00 UTC, is 1 February in India.
  const now = Date.UTC(2024, 0, 31, 23)
  expect(dashboardPeriod({ days: 30 }, now)).toEqual({
    from: '2024-01-03',
    to: '2024-02-01',
    start: new Date('2024-01-02T18:30:00Z'),
    end: new Date('2024-02-01T18:30:00Z'),
  })
  expect(() => dashboardPeriod({ days: 1, from: '2024-02-02', to: '2024-02-02' }, now)).toThrow('Future')
  expect(dashboardMonthPeriod('2024-12-15')).toEqual({
    month: '2024-12',
    start: new Date('2024-11-30T18:30:00Z'),
    end: new Date('2024-12-31T18:30:00Z'),
  })
})

test.each([
  [{ role: 'BROKER_ADMIN' }, true],
  [{ role: 'BROKER_AGENT' }, false],
  [{ role: 'SUB_BROKER_ADMIN', delegatedPermissions: ['today:view', 'team:view', 'inventory:view'] }, true],
  [{ role: 'SUB_BROKER_ADMIN', delegatedPermissions: ['today:view', 'inventory:view'] }, false],
  [{ role: 'SUB_BROKER_ADMIN', delegatedPermissions: ['today:view', 'team:view'] }, false],
  [null, false],
] as const)('%j sees the agent report: %p', (user, allowed) => {
  expect(canViewAgentAssignmentDashboard(user)).toBe(allowed)
})
