import type { OwnerSubmissionPage } from '@/firm/home/queries'
import { firmMember } from '../../auth'
import type { RouteFamily } from '../../context'
import { forbidden } from '../../errors'
import { numberedPage } from '../../lists'

/** Property owners: whose property it is, and what they propose to change. */
export const inventoryOwnerRoutes: RouteFamily = (api, { world }) => {
  api.get('/inventory/owner-submissions', (c) => {
    const user = firmMember(c, 'inventory', 'view')
    if (user.role === 'BROKER_AGENT') throw forbidden()
    const pending = world.inventory.filter(
      ({ firmId, deletedAt, ownerUserId, pendingChanges, verificationStatus }) =>
        firmId === user.firmId &&
        !deletedAt &&
        ownerUserId &&
        (pendingChanges || verificationStatus === 'NEEDS_REVIEW'),
    )
    const { items, hasMore } = numberedPage(c, pending, 10)
    return c.json<OwnerSubmissionPage>({
      pendingCount: pending.length,
      ownerCount: new Set(pending.map(({ ownerUserId }) => ownerUserId)).size,
      hasMore,
      items: items.map((each) => ({
        id: each.id,
        houseNo: each.houseNo,
        sector: each.sector,
        ownerName: each.ownerName ?? world.users.find(({ id }) => id === each.ownerUserId)?.name ?? '',
        availableFrom: each.ownerReport?.availableFrom,
      })),
    })
  })
}
