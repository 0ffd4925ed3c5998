import { z } from 'zod'
import { delegatedGrantSchema, firmRoleSchema, OPEN_LEAD_STAGES, phoneSchema } from '@/domain'
import type { FirmUser } from '../../auth'
import { firmMember, signedIn } from '../../auth'
import { body } from '../../body'
import type { Ctx, RouteFamily } from '../../context'
import { forbidden } from '../../errors'
import { membersToChoose } from '../../members'
import { assertCurrent, change, inFirm, ofFirm } from '../../records'

const targets = z.object({
  monthlyDeals: z.number().nullish(),
  monthlyRevenue: z.number().nullish(),
  monthlyLeads: z.number().nullish(),
  commissionPct: z.number().nullish(),
})

const memberChangesSchema = z.object({
  expectedUpdatedAt: z.string(),
  name: z.string().trim().min(2).max(80).optional(),
  phone: phoneSchema.nullish(),
  targets: targets.optional(),
  role: firmRoleSchema.optional(),
  status: z.enum(['ACTIVE', 'SUSPENDED']).optional(),
  rolePermissions: delegatedGrantSchema.optional(),
  delegatedPermissions: delegatedGrantSchema.optional(),
  assignmentDashboardAgentIds: z.array(z.string()).optional(),
})

/** A firm's people and what each of them may do. */
export const brokerTeamRoutes: RouteFamily = (api, { world, emit }) => {
  /** The member that an admin wants to change; nobody changes their own rights. */
  const memberToChange = (c: Ctx): [FirmUser, FirmUser] => {
    const admin = firmMember(c, 'team', 'edit')
    const members = world.users.filter((user): user is FirmUser => user.firmId !== null)
    const member = ofFirm(members, c.req.param('id'), admin, 'Member')
    if (admin.role !== 'BROKER_ADMIN' || member === admin) throw forbidden()
    return [admin, member]
  }
  api.get('/broker/team', (c) => {
    // The platform's staff has people of every firm.
    if (signedIn(c).role === 'SUPER_ADMIN') return c.json({ members: membersToChoose(world) })
    const user = firmMember(c, 'team', 'view')
    const monthAgo = new Date(Date.now() - 30 * 86_400_000).toISOString()
    const members = world.users.filter(
      ({ firmId, role, status }) =>
        firmId === user.firmId &&
        status !== 'DELETED' &&
        (role !== 'PROPERTY_OWNER' || c.req.query('includeOwners') === 'true'),
    )
    const leads = inFirm(world.leads, user)
    const activities = inFirm(world.leadActivities, user).filter(({ createdAt }) => createdAt >= monthAgo)
    return c.json({
      organizationId: user.firmId,
      members: members.map(({ password: _, firmId: __, ...member }) => {
        const own = leads.filter(({ assignedToId }) => assignedToId === member.id)
        return {
          ...member,
          stats: {
            openLeads: own.filter(({ stage }) => OPEN_LEAD_STAGES.includes(stage)).length,
            won30d: own.filter(
              ({ stage, lastActivityAt }) => stage === 'WON' && (lastActivityAt ?? '') >= monthAgo,
            ).length,
            activities30d: activities.filter(({ userId }) => userId === member.id).length,
          },
        }
      }),
      invites: [],
    })
  })

  api.patch('/broker/team/members/:id/chat-access', async (c) => {
    const [, member] = memberToChange(c)
    const { enabled } = await body(c, z.object({ enabled: z.boolean() }))
    const previousUpdatedAt = member.updatedAt
    const { updatedAt } = change(member, { agentChatEnabled: enabled })
    emit({ userId: member.id }, 'agent.chat_access_changed')
    return c.json({ enabled, updatedAt, previousUpdatedAt })
  })

  api.patch('/broker/team/:id', async (c) => {
    const [admin, member] = memberToChange(c)
    const { expectedUpdatedAt, ...changes } = await body(c, memberChangesSchema)
    assertCurrent(expectedUpdatedAt, member.updatedAt)
    // Rights of the old role mean nothing in the new one.
    if (changes.role && changes.role !== member.role) {
      member.rolePermissions = undefined
      member.delegatedPermissions = undefined
    }
    const { updatedAt } = change(member, changes)
    emit({ firmId: admin.firmId }, 'firm.permissions_changed')
    return c.json({ updatedAt })
  })
}
