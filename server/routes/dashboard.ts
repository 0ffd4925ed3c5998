import {
  type AgentAssignmentKind,
  agentAssignmentColumns,
  canViewAgentAssignmentDashboard,
  type DashboardPeriod,
  dashboardPeriod,
  dashboardQuerySchema,
  hasDelegatedAccess,
  inventoryDate,
  inventoryDateLabel,
  LEAD_SOURCE_LABELS,
  LEAD_STAGE_LABELS,
  labelOf,
  OPEN_LEAD_STAGES,
} from '@/domain'
import { type FirmUser, firmMember, signedIn } from '../auth'
import { numberedPage, query } from '../body'
import type { Ctx, RouteFamily } from '../context'
import { forbidden, invalid } from '../errors'
import type { World } from '../state'

const DAY = 86_400_000
const MOST_POINTS = 31

type Counted = { label: string; value: number }

/** How often each label occurs, the most frequent first. */
function tally(labels: string[]): Counted[] {
  const counts = new Map<string, number>()
  for (const label of labels) counts.set(label, (counts.get(label) ?? 0) + 1)
  return [...counts].map(([label, value]) => ({ label, value })).sort((a, b) => b.value - a.value)
}

/** What happened on the days of the period; a long period is counted in steps of several days. */
function overTime(times: string[], { start, end }: DashboardPeriod): Counted[] {
  const step = Math.ceil((end.getTime() - start.getTime()) / DAY / MOST_POINTS) * DAY
  const points: Counted[] = []
  for (let from = start.getTime(); from < end.getTime(); from += step) {
    const value = times.map(Date.parse).filter((time) => time >= from && time < from + step).length
    points.push({ label: inventoryDateLabel(inventoryDate(from)).replace(/ \d+$/, ''), value })
  }
  return points
}

const within = ({ start, end }: DashboardPeriod) => {
  const [first, last] = [start.toISOString(), end.toISOString()]
  return (at: string) => at >= first && at < last
}

function periodOf(c: Ctx): DashboardPeriod {
  const asked = query(c, dashboardQuerySchema)
  try {
    return dashboardPeriod(asked)
  } catch (error) {
    throw invalid((error as Error).message)
  }
}

/** Builds a report whose figures lead to the records behind them. */
function reportFor(activity: string, period: DashboardPeriod) {
  const { from, to } = period
  const link = (chart: string, value?: string) =>
    `${activity}?${new URLSearchParams({ chart, ...(value && { value }), from, to })}`
  return {
    link,
    chart: (
      key: string,
      title: string,
      kind: 'line' | 'bar' | 'donut',
      scope: string,
      points: Counted[],
    ) => ({
      key,
      title,
      kind,
      scope,
      points: points.map(({ label, value }) => ({ key: label, label, value, href: link(key, label) })),
    }),
    frame: { period: { from, to }, generatedAt: new Date().toISOString() },
  }
}

const metric = (key: string, label: string, value: number | null, href: string, definition: string) => ({
  key,
  label,
  value,
  definition,
  href,
})

/** What of the firm's work a person sees: an agent the own, the others the whole firm's. */
function workOf(world: World, user: FirmUser) {
  const sees = (module: string) => hasDelegatedAccess(user, module, 'view')
  const mine = <T extends { firmId: string; assignedToId?: string | null }>(records: T[]) =>
    records.filter(
      ({ firmId, assignedToId }) =>
        firmId === user.firmId && (user.role !== 'BROKER_AGENT' || assignedToId === user.id),
    )
  return {
    leads: sees('leads') ? mine(world.leads) : [],
    followUps: sees('leads') ? mine(world.followUps).filter(({ status }) => status === 'PENDING') : [],
    visits: sees('leads')
      ? mine(world.visits).filter(({ status }) => status === 'SCHEDULED' || status === 'CONFIRMED')
      : [],
    stock: sees('inventory')
      ? world.inventory.filter(({ firmId, deletedAt }) => firmId === user.firmId && !deletedAt)
      : null,
  }
}

const dayOf = (at: string) => inventoryDate(Date.parse(at))
const today = () => inventoryDate(Date.now())

/** The pages on which people begin: a broker's day, the figures of the firm, a customer's overview. */
export const dashboardRoutes: RouteFamily = (api, { world }) => {
  const leadOf = (id: string) => world.leads.find((lead) => lead.id === id)

  api.get('/broker/today', (c) => {
    const { followUps, visits, stock } = workOf(world, firmMember(c, 'today', 'view'))
    return c.json({
      surveyPending: stock?.filter(({ survey }) => survey).length,
      followUps: followUps
        .filter(({ dueAt }) => dayOf(dueAt) <= today())
        .sort((a, b) => a.dueAt.localeCompare(b.dueAt))
        .map(({ id, leadId, note, type, dueAt }) => ({
          id,
          lead: { id: leadId, name: leadOf(leadId)?.name },
          note,
          type,
          dueAt,
        })),
      visits: visits
        .filter(({ scheduledAt }) => dayOf(scheduledAt) === today())
        .sort((a, b) => a.scheduledAt.localeCompare(b.scheduledAt))
        .map(({ id, leadId, scheduledAt }) => ({ id, lead: { name: leadOf(leadId)?.name }, scheduledAt })),
      inventory: { unknown: stock?.filter(({ availability }) => availability === 'UNKNOWN').length ?? 0 },
    })
  })

  api.get('/broker/dashboard/metrics', (c) => {
    const user = firmMember(c, 'today', 'view')
    const period = periodOf(c)
    const inPeriod = within(period)
    const { leads, followUps, visits, stock } = workOf(world, user)
    const { link, chart, frame } = reportFor('/broker/activity', period)
    const open = leads.filter(({ stage }) => OPEN_LEAD_STAGES.includes(stage))
    const fresh = leads.filter(({ createdAt }) => inPeriod(createdAt))
    const availability = tally((stock ?? []).map((each) => sentence(each.availability ?? 'UNKNOWN')))
    return c.json({
      ...frame,
      metrics: [
        metric('new-leads', 'New leads', fresh.length, link('leads'), 'People who first got in touch.'),
        metric(
          'follow-ups',
          'Follow-ups due today',
          followUps.filter(({ dueAt }) => dayOf(dueAt) <= today()).length,
          '/broker/follow-ups',
          'Pending follow-ups of today and late ones.',
        ),
        metric(
          'visits',
          'Visits ahead',
          visits.filter(({ scheduledAt }) => scheduledAt > new Date().toISOString()).length,
          '/broker/visits',
          'Site visits that are scheduled or confirmed.',
        ),
        metric(
          'available',
          'Available properties',
          stock?.filter((each) => each.availability === 'AVAILABLE').length ?? null,
          '/broker/inventory?availability=AVAILABLE',
          'Properties confirmed as available.',
        ),
        metric('open-leads', 'Open leads', open.length, '/broker/leads', 'Leads that are not closed yet.'),
        metric(
          'won',
          'Leads won',
          fresh.filter(({ stage }) => stage === 'WON').length,
          link('pipeline', 'Won'),
          'Leads of the period that became a deal.',
        ),
        metric(
          'unassigned',
          'Without an agent',
          open.filter(({ assignedToId }) => !assignedToId).length,
          '/broker/leads?assigned=none',
          'Open leads that nobody looks after.',
        ),
      ],
      charts: [
        chart('pipeline', 'Lead pipeline', 'donut', 'current', tally(open.map(stageLabel))),
        chart('leads', 'New leads', 'line', 'period', overTime(fresh.map(createdAt), period)),
        chart('sources', 'Where leads come from', 'bar', 'period', tally(fresh.map(sourceLabel))),
        chart('availability', 'Availability', 'donut', 'current', availability),
      ],
    })
  })

  api.get('/me/dashboard', (c) => {
    const user = signedIn(c)
    const period = periodOf(c)
    const { chart, link, frame } = reportFor('/user/account/activity', period)
    const own = <T extends { userId: string | null }>(records: T[]) =>
      records.filter(({ userId }) => userId === user.id)
    const saved = own(world.savedListings)
    const asked = own(world.enquiries).map(createdAt).filter(within(period))
    const areas = saved.flatMap(({ listingId }) => {
      const home = world.listings.find(({ id }) => id === listingId)
      return world.localities.find(({ id }) => id === home?.localityId)?.name ?? []
    })
    return c.json({
      ...frame,
      metrics: [
        metric('saved', 'Saved homes', saved.length, '/user/account/saved', 'Homes that you saved.'),
        metric('enquiries', 'Enquiries', asked.length, '/user/account/enquiries', 'Questions that you sent.'),
        metric(
          'searches',
          'Saved searches',
          own(world.savedSearches).length,
          '/user/account/searches',
          'Searches that you saved.',
        ),
        metric(
          'viewed',
          'Homes viewed',
          own(world.viewedListings).length,
          link('viewed'),
          'Homes that you looked at.',
        ),
      ],
      charts: [
        chart('saved', 'Where your saved homes are', 'donut', 'current', tally(areas)),
        chart('enquiries', 'Enquiries', 'line', 'period', overTime(asked, period)),
      ],
    })
  })

  api.get('/broker/dashboard/agent-assignments', (c) => {
    const user = firmMember(c)
    if (!canViewAgentAssignmentDashboard(user)) throw forbidden()
    const managed = user.role === 'SUB_BROKER_ADMIN'
    const columns = agentAssignmentColumns
      .map(({ key }) => key)
      .filter((key) => hasDelegatedAccess(user, key === 'properties' ? 'inventory' : 'leads', 'view'))
    const records: Record<AgentAssignmentKind, { firmId: string; assignedToId?: string | null }[]> = {
      leads: world.leads,
      // A requirement is looked after by the agent of its lead.
      requirements: world.requirements.map(({ firmId, leadId }) => ({
        firmId,
        assignedToId: leadId ? leadOf(leadId)?.assignedToId : null,
      })),
      properties: world.inventory.filter(({ deletedAt }) => !deletedAt),
      followUps: world.followUps,
      visits: world.visits,
    }
    const agents = world.users.filter(
      ({ id, firmId, role, status }) =>
        firmId === user.firmId &&
        role === 'BROKER_AGENT' &&
        status === 'ACTIVE' &&
        (!managed || user.assignmentDashboardAgentIds?.includes(id)),
    )
    const count = (agentId: string, kind: AgentAssignmentKind) =>
      records[kind].filter((each) => each.firmId === user.firmId && each.assignedToId === agentId).length
    return c.json({
      scope: managed ? 'MANAGED_AGENTS' : 'FIRM',
      columns,
      agents: agents.map(({ id, name }) => ({
        id,
        name,
        counts: Object.fromEntries(columns.map((kind) => [kind, count(id, kind)])),
      })),
    })
  })

  api.get('/broker/team/agent-kyc/mine', (c) => {
    const { id } = firmMember(c)
    const { userId: _, ...record } = world.agentKyc.find(({ userId }) => userId === id) ?? { userId: id }
    return c.json(record)
  })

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
    const { items, page, totalPages } = numberedPage(c, pending, 10)
    return c.json({
      pendingCount: pending.length,
      ownerCount: new Set(pending.map(({ ownerUserId }) => ownerUserId)).size,
      hasMore: page < totalPages,
      items: items.map((each) => ({
        id: each.id,
        houseNo: each.houseNo,
        sector: each.sector,
        ownerName: each.ownerName ?? world.users.find(({ id }) => id === each.ownerUserId)?.name,
        availableFrom: each.ownerReport?.availableFrom,
      })),
    })
  })
}

type LeadRecord = World['leads'][number]
const createdAt = (record: { createdAt: string }) => record.createdAt
const stageLabel = (lead: LeadRecord) => labelOf(LEAD_STAGE_LABELS, lead.stage)
const sourceLabel = (lead: LeadRecord) => labelOf(LEAD_SOURCE_LABELS, lead.source)
const sentence = (code: string) => code.charAt(0) + code.slice(1).toLowerCase().replaceAll('_', ' ')
