import { z } from 'zod'
import { dealTotals, LEAD_STAGES } from '@/domain'
import type { LeadAnalytics } from '@/leads/analytics/queries'
import { firmMember } from '../../auth'
import { query } from '../../body'
import type { RouteFamily } from '../../context'
import { tally, visibleDeals, workOf } from '../../rules/figures'
import type { Lead } from '../../seed/leadRecords'

const periodSchema = z.object({ from: z.iso.datetime({ offset: true }) })

const isWon = ({ stage }: Lead) => stage === 'WON'
const percent = (part: number, whole: number) => (whole ? Math.round((100 * part) / whole) : 0)

function median(values: number[]): number | null {
  if (!values.length) return null
  const sorted = values.toSorted((a, b) => a - b)
  return sorted[Math.floor(sorted.length / 2)]!
}

/** Leads, deals and agents in figures. */
export const brokerAnalyticsRoutes: RouteFamily = (api, { world }) => {
  api.get('/broker/analytics', (c) => {
    const user = firmMember(c, 'leads', 'view')
    const { from } = query(c, periodSchema)
    const isNew = ({ createdAt }: { createdAt: string }) => Date.parse(createdAt) >= Date.parse(from)
    const leads = workOf(world, user).leads.filter(isNew)
    const won = leads.filter(isWon)

    const firstAnswers = leads.flatMap(({ id, createdAt }) => {
      const answers = world.leadActivities.filter((each) => each.leadId === id && each.userId)
      const first = answers.map((each) => Date.parse(each.createdAt)).sort((a, b) => a - b)[0]
      return first === undefined ? [] : Math.max(0, Math.round((first - Date.parse(createdAt)) / 60_000))
    })
    const ofMember = (id: string) => leads.filter(({ assignedToId }) => assignedToId === id)
    const activities = world.leadActivities.filter(isNew)

    const deals = dealTotals(
      visibleDeals(world, user).filter(({ closedAt }) => closedAt && isNew({ createdAt: closedAt })),
    )

    return c.json<LeadAnalytics>({
      totals: {
        leads: leads.length,
        won: won.length,
        conversionRate: percent(won.length, leads.length),
        medianFirstResponseMin: median(firstAnswers),
      },
      deals: { count: deals.count, commission: deals.earned },
      bySource: tally(leads.map(({ source }) => source)).map(({ label, value }) => {
        const source = label as Lead['source']
        const wonThere = won.filter((lead) => lead.source === source).length
        return { source, total: value, won: wonThere, conversion: percent(wonThere, value) }
      }),
      byStage: LEAD_STAGES.map((stage) => ({
        stage,
        count: leads.filter((lead) => lead.stage === stage).length,
      })),
      agents: world.users
        .filter(({ id }) => ofMember(id).length)
        .map(({ id, name }) => ({
          id,
          name,
          leads: ofMember(id).length,
          won: ofMember(id).filter(isWon).length,
          activities: activities.filter(({ userId }) => userId === id).length,
        }))
        .sort((a, b) => b.won - a.won || b.leads - a.leads),
    })
  })
}
