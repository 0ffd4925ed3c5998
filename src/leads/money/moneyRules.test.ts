import { invoiceRights } from './moneyRules'

test.each([
  ['a field agent bills and notes payments', { role: 'BROKER_AGENT' }, 'canCreate canMarkPaid'],
  ['an admin may all', { role: 'BROKER_ADMIN' }, 'canCreate canEdit canCancel canMarkPaid canSetUpi'],
  ['an admin with chosen rights', { role: 'BROKER_ADMIN', rolePermissions: ['deals:view'] }, 'canMarkPaid'],
  [
    'a sub-broker admin who may delete',
    { role: 'SUB_BROKER_ADMIN', delegatedPermissions: ['deals:view', 'deals:delete'] },
    'canCancel',
  ],
  [
    'a sub-broker admin who may edit',
    { role: 'SUB_BROKER_ADMIN', delegatedPermissions: ['deals:view', 'deals:edit'] },
    'canEdit canMarkPaid',
  ],
] as const)('%s', (_, user, may) => {
  const rights = Object.entries(invoiceRights(user))
  expect(rights.flatMap(([right, has]) => (has ? right : [])).join(' ')).toBe(may)
})
