import { dashboardMonthPeriod, inventoryDate, isBrokerRole, OPEN_LEAD_STAGES } from '@/domain'
import type { FirmUser } from '../auth'
import type { World } from '../state'
import { within, wonIn } from './figures'

/** The people of a firm, or of all firms, to choose from. */
export const membersToChoose = (world: World, firm?: string | null) =>
  world.users
    .filter(
      ({ role, firmId, status }) => isBrokerRole(role) && status !== 'DELETED' && (!firm || firmId === firm),
    )
    .map(({ id, name, firmId }) => ({
      id,
      name,
      organization: { name: world.firms.find((each) => each.id === firmId)?.name },
    }))

/** The firm's people who have not been removed. */
export const membersOf = (world: World, user: { firmId: string }) =>
  world.users.filter((each): each is FirmUser => each.firmId === user.firmId && each.status !== 'DELETED')

/** What somebody got done between two instants. */
export function resultsOf(world: World, memberId: string, inPeriod: (at: string) => boolean) {
  const leads = world.leads.filter(({ assignedToId }) => assignedToId === memberId)
  return {
    won: wonIn(world.deals, inPeriod).filter(({ agentId }) => agentId === memberId).length,
    received: leads.filter(({ createdAt }) => inPeriod(createdAt)).length,
    open: leads.filter(({ stage }) => OPEN_LEAD_STAGES.includes(stage)).length,
    activities: world.leadActivities.filter(
      ({ userId, createdAt }) => userId === memberId && inPeriod(createdAt),
    ).length,
  }
}

export const percentOf = (done: number, target?: number | null) =>
  target ? Math.round((done / target) * 100) : undefined

/** A member as the firm's admins see them. */
export function memberReply(world: World, { password: _, firmId: __, ...member }: FirmUser) {
  const month = resultsOf(
    world,
    member.id,
    within({ from: '', to: '', ...dashboardMonthPeriod(inventoryDate()) }),
  )
  const recent = resultsOf(world, member.id, (at) => Date.parse(at) >= Date.now() - 30 * 86_400_000)
  const place = world.shifts
    .filter(({ userId }) => userId === member.id)
    .flatMap(({ locations }) => locations)
    .sort((a, b) => a.capturedAt.localeCompare(b.capturedAt))
    .at(-1)
  return {
    ...member,
    kycStatus: world.agentKyc.find(({ userId }) => userId === member.id)?.status,
    lastLocation: place ?? null,
    fulfillment: {
      dealsWonMonth: month.won,
      dealsPercent: percentOf(month.won, member.targets?.monthlyDeals),
      leadsReceivedMonth: month.received,
      leadsOpen: month.open,
      leadsPercent: percentOf(month.received, member.targets?.monthlyLeads),
    },
    stats: { openLeads: recent.open, won30d: recent.won, activities30d: recent.activities },
  }
}
