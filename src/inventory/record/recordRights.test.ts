import { mayAskForDetails, recordRights, type Viewer } from './recordRights'

const sub = (...actions: string[]) => ({
  role: 'SUB_BROKER_ADMIN' as const,
  delegatedPermissions: actions.map((action) => `inventory:${action}`),
})
const ALL =
  'isAdmin canReassign canEdit canSetCover canPublish canLinkOwner canReviewOwner seesOwner managesAccess'
const agent: Viewer = { role: 'BROKER_AGENT' }

test.each<[string, Viewer, string, Parameters<typeof recordRights>[1]?]>([
  ['an admin', { role: 'BROKER_ADMIN' }, ALL],
  [
    'an admin, of an archived record',
    { role: 'BROKER_ADMIN' },
    ALL.replace('canSetCover ', '').replace('seesOwner ', ''),
    { deletedAt: '2026-01-01' },
  ],
  ['an agent', agent, 'canEdit canPublish seesOwner'],
  ['an agent without the details', agent, 'canPublish', { canEdit: false }],
  ['a sub-admin who edits', sub('view', 'edit'), 'canEdit canSetCover canReviewOwner seesOwner'],
  ['a sub-admin who assigns', sub('view', 'assign'), 'canLinkOwner seesOwner'],
  ['a sub-admin who opens details', sub('view', 'approve_details'), 'seesOwner managesAccess'],
])('%s may', (_, user, expected, record = {}) => {
  const rights = Object.entries(recordRights(user, record)).filter(([, allowed]) => allowed)
  expect(rights.map(([right]) => right).join(' ')).toBe(expected)
})

test('agents ask for details that were never opened to them, or are closed again', () => {
  const asks = (detailAccess?: 'OWN' | 'APPROVED' | 'EXPIRED' | 'LOCKED') =>
    mayAskForDetails(agent, { detailAccess })
  expect([asks(), asks('OWN'), asks('APPROVED'), asks('EXPIRED'), asks('LOCKED')]).toEqual([
    false,
    false,
    false,
    true,
    true,
  ])
})
