import { followUpInputSchema } from '@/domain'
import { firmMember } from '../auth'
import { body } from '../body'
import type { RouteFamily } from '../context'
import { leadOf, taskReply } from '../leads'
import { newId, now, recognised } from '../records'
import type { FollowUp } from '../seed/leads'

export const followUpRoutes: RouteFamily = (api, { world }) => {
  api.post('/follow-ups', async (c) => {
    const user = firmMember(c, 'leads', 'create')
    const input = await body(c, followUpInputSchema)
    const lead = leadOf(world, user, input.leadId)
    const followUp = recognised(c, world, input, () => {
      const added: FollowUp = {
        id: newId(),
        firmId: user.firmId,
        leadId: lead.id,
        type: input.type,
        dueAt: input.dueAt,
        note: input.note ?? null,
        status: 'PENDING',
        assignedToId: input.assignedToId ?? lead.assignedToId ?? user.id,
        completedAt: null,
        updatedAt: now(),
      }
      world.followUps.push(added)
      if (input.advanceStage) lead.stage = 'FOLLOW_UP'
      lead.lastActivityAt = added.updatedAt
      return added
    })
    return c.json(taskReply(followUp, lead))
  })
}
