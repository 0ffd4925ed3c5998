import { brokerRequirementSchema } from '@/domain'
import { firmMember } from '../auth'
import { body } from '../body'
import type { RouteFamily } from '../context'
import { leadOf } from '../leads'
import { fits, numberedPage } from '../lists'
import { assertCurrent, inFirm, newId, now, ofFirm, recognised } from '../records'
import type { Requirement } from '../seed/leadRecords'

const requirementReply = ({ firmId, ...requirement }: Requirement) => ({
  ...requirement,
  organizationId: firmId,
})

/** What people look for or offer, as the firm wrote it down. */
export const brokerRequirementRoutes: RouteFamily = (api, { world }) => {
  api.get('/broker-requirements', (c) => {
    const user = firmMember(c, 'leads', 'view')
    const { leadId, intent, search } = c.req.query()
    const found = inFirm(world.requirements, user).filter(
      (each) =>
        (!leadId || each.leadId === leadId) &&
        (!intent || each.intent === intent) &&
        fits(search, each.title, each.contactName, each.notes),
    )
    const { items, page, totalPages } = numberedPage(c, found)
    return c.json({ items: items.map(requirementReply), page, totalPages })
  })

  api.get('/broker-requirements/:id', (c) => {
    const user = firmMember(c, 'leads', 'view')
    return c.json(requirementReply(ofFirm(world.requirements, c.req.param('id'), user, 'Requirement')))
  })

  api.post('/broker-requirements', async (c) => {
    const user = firmMember(c, 'leads', 'view', 'create')
    const input = await body(c, brokerRequirementSchema)
    if (input.leadId) leadOf(world, user, input.leadId)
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
