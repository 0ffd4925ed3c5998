import { firmMember } from '../auth'
import type { RouteFamily } from '../context'
import { leadOf, person, taskReply } from '../leads'
import type { FollowUp, Visit } from '../seed/leads'

export const leadRoutes: RouteFamily = (api, { world }) => {
  api.get('/leads/:id', (c) => {
    const { firmId, ...lead } = leadOf(world, firmMember(c, 'leads', 'view'), c.req.param('id'))
    const tasksOf = <T extends FollowUp | Visit>(tasks: T[]) =>
      tasks.filter(({ leadId }) => leadId === lead.id).map((task) => taskReply(task, { firmId, ...lead }))
    return c.json({
      ...lead,
      organizationId: firmId,
      assignedTo: person(world, lead.assignedToId),
      activities: [],
      followUps: tasksOf(world.followUps),
      visits: tasksOf(world.visits),
    })
  })
}
