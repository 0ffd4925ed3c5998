import { hasDelegatedAccess, type InventoryRecord } from '@/domain'
import type { SessionUser } from '@/session/store'

export type Viewer = Pick<SessionUser, 'role' | 'rolePermissions' | 'delegatedPermissions'> | null

/** What a member may do on the page of one record. The server decides what they see of it. */
export function recordRights(user: Viewer, record?: Pick<InventoryRecord, 'canEdit' | 'deletedAt'>) {
  const role = user?.role
  const may = (...actions: Parameters<typeof hasDelegatedAccess>[2][]) =>
    hasDelegatedAccess(user, 'inventory', ...actions)
  const delegate = (...actions: Parameters<typeof may>) => role === 'SUB_BROKER_ADMIN' && may(...actions)
  const isAdmin = role === 'BROKER_ADMIN'
  const isKept = !!record && !record.deletedAt
  const canLinkOwner = isAdmin || delegate('view', 'assign')
  return {
    isAdmin,
    canReassign: isAdmin || delegate('edit', 'assign'),
    canEdit: may('edit') && record?.canEdit !== false,
    canSetCover: isKept && (isAdmin || role === 'SUPER_ADMIN' || delegate('view', 'edit')),
    canPublish: may('publish'),
    canLinkOwner,
    canReviewOwner: isAdmin || delegate('view', 'edit'),
    seesOwner:
      isKept &&
      (canLinkOwner || role === 'SUB_BROKER_ADMIN' || (role === 'BROKER_AGENT' && record.canEdit !== false)),
    managesAccess: isAdmin || role === 'SUPER_ADMIN' || delegate('view', 'approve_details'),
  }
}

/** An agent who sees only what is no secret of the owner. */
export const mayAskForDetails = (
  user: Viewer,
  { detailAccess = 'OWN' }: Pick<InventoryRecord, 'detailAccess'>,
) => user?.role === 'BROKER_AGENT' && detailAccess !== 'OWN' && detailAccess !== 'APPROVED'
