import {
  type AgentAssignmentKind,
  agentAssignmentColumns,
  canViewAgentAssignmentDashboard,
  hasDelegatedAccess,
  OPEN_LEAD_STAGES,
} from '@/domain'
import type { AgentAssignmentReport, DashboardReport } from '@/firm/home/queries'
import { firmMember } from '../../auth'
import type { RouteFamily } from '../../context'
import { forbidden } from '../../errors'
import {
  createdAt,
  dayOf,
  metric,
  overTime,
  periodOf,
  reportFor,
  sentence,
  sourceLabel,
  stageLabel,
  tally,
  today,
  within,
  workOf,
} from '../../figures'

/** The figures of the firm, and what each agent has on the desk. */
export const brokerDashboardRoutes: RouteFamily = (api, { world }) => {
  api.get('/broker/dashboard/metrics', (c) => {
    const user = firmMember(c, 'today', 'view')
    const period = periodOf(c)
    const inPeriod = within(period)
    const { leads, followUps, visits, stock } = workOf(world, user)
    const { link, chart, frame } = reportFor('/broker/activity', period)
    const open = leads.filter(({ stage }) => OPEN_LEAD_STAGES.includes(stage))
    const fresh = leads.filter(({ createdAt }) => inPeriod(createdAt))
    const availability = tally((stock ?? []).map((each) => sentence(each.availability ?? 'UNKNOWN')))
    return c.json<DashboardReport>({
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
        assignedToId: leadId ? world.leads.find(({ id }) => id === leadId)?.assignedToId : null,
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
    return c.json<AgentAssignmentReport>({
      scope: managed ? 'MANAGED_AGENTS' : 'FIRM',
      columns,
      agents: agents.map(({ id, name }) => ({
        id,
        name,
        counts: Object.fromEntries(columns.map((kind) => [kind, count(id, kind)])),
      })),
    })
  })
}
