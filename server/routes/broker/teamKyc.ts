import type { AgentKycRecord } from '@/firm/home/queries'
import { firmMember } from '../../auth'
import type { RouteFamily } from '../../context'

/** The documents of agents, under /broker/team: what they send in, and what the firm says to it. */
export const brokerTeamKycRoutes: RouteFamily = (api, { world }) => {
  api.get('/broker/team/agent-kyc/mine', (c) => {
    const { id } = firmMember(c)
    const { userId: _, ...record } = world.agentKyc.find(({ userId }) => userId === id) ?? { userId: id }
    return c.json<AgentKycRecord>(record)
  })
}
