import { brokerRequirementSchema, followUpInputSchema, type VisitStop, visitInputSchema } from '@/domain'
import { type FirmUser, firmMember, ofFirm } from '../auth'
import { assertCurrent, body, numberedPage } from '../body'
import type { RouteFamily } from '../context'
import { recognised } from '../resend'
import type { StockRecord } from '../seed/inventory'
import type { FollowUp, Lead, Requirement, Visit } from '../seed/leads'

const newId = () => crypto.randomUUID()
const now = () => new Date().toISOString()

const stopOf = ({ id, propertyCode, address, sector, houseNo, directionsUrl }: StockRecord): VisitStop => ({
  id,
  title: [houseNo, sector].filter(Boolean).join(', ') || propertyCode || 'Property',
  address,
  sector,
  houseNo,
  directionsUrl,
})

const requirementReply = ({ firmId, ...requirement }: Requirement) => ({
  ...requirement,
  organizationId: firmId,
})

export const leadRoutes: RouteFamily = (api, { world }) => {
  const leadOf = (user: FirmUser, id: string) => ofFirm(world.leads, id, user, 'Lead')

  const person = (userId: string | null) => {
    const user = world.users.find(({ id }) => id === userId)
    return user ? { id: user.id, name: user.name } : null
  }
  const contact = ({ id, name, phone, email, stage }: Lead) => ({ id, name, phone, email, stage })
  const taskReply = <T extends FollowUp | Visit>({ firmId: _, ...task }: T, lead: Lead) => ({
    ...task,
    lead: contact(lead),
  })

  api.get('/leads/:id', (c) => {
    const { firmId, ...lead } = leadOf(firmMember(c, 'leads', 'view'), c.req.param('id'))
    const tasksOf = <T extends FollowUp | Visit>(tasks: T[]) =>
      tasks.filter(({ leadId }) => leadId === lead.id).map((task) => taskReply(task, { firmId, ...lead }))
    return c.json({
      ...lead,
      organizationId: firmId,
      assignedTo: person(lead.assignedToId),
      activities: [],
      followUps: tasksOf(world.followUps),
      visits: tasksOf(world.visits),
    })
  })

  api.post('/follow-ups', async (c) => {
    const user = firmMember(c, 'leads', 'create')
    const input = await body(c, followUpInputSchema)
    const lead = leadOf(user, input.leadId)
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

  api.post('/visits', async (c) => {
    const user = firmMember(c, 'leads', 'create')
    const input = await body(c, visitInputSchema)
    const lead = leadOf(user, input.leadId)
    const visit = recognised(c, world, input, () => {
      const ids = input.inventoryIds ?? (input.inventoryId ? [input.inventoryId] : [])
      const properties = ids.map((id) => ofFirm(world.inventory, id, user, 'Property'))
      const [first] = properties
      const added: Visit = {
        id: newId(),
        firmId: user.firmId,
        leadId: lead.id,
        status: 'SCHEDULED',
        scheduledAt: input.scheduledAt,
        address: input.address ?? null,
        note: input.note ?? null,
        mode: input.mode,
        propertySnapshot: first
          ? { ...stopOf(first), availability: first.availability, stops: properties.map(stopOf) }
          : null,
        checkInAt: null,
        assignedToId: input.assignedToId ?? lead.assignedToId ?? user.id,
        updatedAt: now(),
      }
      world.visits.push(added)
      lead.lastActivityAt = added.updatedAt
      return added
    })
    return c.json(taskReply(visit, lead))
  })

  api.get('/broker-requirements', (c) => {
    const user = firmMember(c, 'leads', 'view')
    const { leadId, intent, search = '' } = c.req.query()
    const found = world.requirements.filter(
      (each) =>
        each.firmId === user.firmId &&
        (!leadId || each.leadId === leadId) &&
        (!intent || each.intent === intent) &&
        [each.title, each.contactName, each.notes].some((text) =>
          (text ?? '').toLowerCase().includes(search.trim().toLowerCase()),
        ),
    )
    return c.json(numberedPage(c, found.map(requirementReply)))
  })

  api.get('/broker-requirements/:id', (c) => {
    const user = firmMember(c, 'leads', 'view')
    return c.json(requirementReply(ofFirm(world.requirements, c.req.param('id'), user, 'Requirement')))
  })

  api.post('/broker-requirements', async (c) => {
    const user = firmMember(c, 'leads', 'view', 'create')
    const input = await body(c, brokerRequirementSchema)
    if (input.leadId) leadOf(user, input.leadId)
    const requirement = recognised(c, world, input, () => {
      const { clientMutationId: _, expectedRevision: __, organizationId: ___, ...values } = input
      const [createdAt, updatedAt] = [now(), now()]
      const added = { ...values, id: newId(), firmId: user.firmId, revision: 1, createdAt, updatedAt }
      world.requirements.unshift(added)
      return added
    })
    return c.json({ id: requirement.id })
  })

  api.patch('/broker-requirements/:id', async (c) => {
    const user = firmMember(c, 'leads', 'view', 'edit')
    const input = await body(c, brokerRequirementSchema)
    const requirement = ofFirm(world.requirements, c.req.param('id'), user, 'Requirement')
    recognised(c, world, input, () => {
      const { clientMutationId: _, expectedRevision, organizationId: __, ...values } = input
      assertCurrent(expectedRevision, requirement.revision)
      Object.assign(requirement, values, { revision: requirement.revision + 1, updatedAt: now() })
    })
    return c.json({ id: requirement.id })
  })
}
