import type { SessionUser } from '@/session/store'
import { mayOpenModule, profileInitials } from './settingsRules'

test.each([
  ['  asha ', 'AS'],
  ['Rohan Kumar Malhotra', 'RM'],
  ['सुनीता वर्मा', 'सव'],
  ['  ', 'B'],
  [undefined, 'B'],
])('the initials of %j are %s', (name, shown) => {
  expect(profileInitials(name)).toBe(shown)
})

test.each([
  ['BROKER_AGENT', undefined, { time_logging: true, team: false }],
  ['BROKER_ADMIN', undefined, { time_logging: true, team: true }],
  ['SUB_BROKER_ADMIN', ['team:view', 'time_logging:create'], { time_logging: true, team: true }],
  ['SUB_BROKER_ADMIN', ['leads:view'], { time_logging: false, team: false }],
] as const)('%s with %j opens the modules that are theirs', (role, grants, open) => {
  const user = { role, delegatedPermissions: grants } as unknown as SessionUser
  for (const [key, may] of Object.entries(open)) expect(mayOpenModule(user, undefined, key)).toBe(may)
})
