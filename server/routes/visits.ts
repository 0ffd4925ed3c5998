import { type VisitStop, visitInputSchema } from '@/domain'
import { firmMember } from '../auth'
import { body } from '../body'
import type { RouteFamily } from '../context'
import { leadOf, taskReply } from '../leads'
import { newId, now, ofFirm, recognised } from '../records'
import type { StockRecord } from '../seed/inventory'
import type { Visit } from '../seed/leads'

const stopOf = ({ id, propertyCode, address, sector, houseNo, directionsUrl }: StockRecord): VisitStop => ({
  id,
  title: [houseNo, sector].filter(Boolean).join(', ') || propertyCode || 'Property',
  address,
  sector,
  houseNo,
  directionsUrl,
})

export const visitRoutes: RouteFamily = (api, { world }) => {
  api.post('/visits', async (c) => {
    const user = firmMember(c, 'leads', 'create')
    const input = await body(c, visitInputSchema)
    const lead = leadOf(world, user, input.leadId)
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
}
