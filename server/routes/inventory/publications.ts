import { inventoryPublishSchema, publicationDecision } from '@/domain'
import { firmMember } from '../../auth'
import { body } from '../../body'
import type { RouteFamily } from '../../context'
import { publishListing } from '../../marketplace'
import { assertCurrent, newId, now, ofFirm, recognised } from '../../records'
import { changeStock } from '../../stock'

/** Properties of the firm on the marketplace. */
export const inventoryPublicationRoutes: RouteFamily = (api, { world }) => {
  api.post('/inventory/:id/publish', async (c) => {
    const user = firmMember(c, 'inventory', 'publish')
    const input = await body(c, inventoryPublishSchema)
    const record = ofFirm(world.inventory, c.req.param('id'), user, 'Property')
    const publish = () => {
      assertCurrent(input.expectedRevision, record.revision)
      const id = record.publishedListingId ?? newId()
      const { status, reviewRequiredRole } = publicationDecision(user.role, 'VERIFIED')
      changeStock(world, record, {
        availability: 'AVAILABLE',
        publishedListingId: id,
        publishedListing: {
          id,
          title: input.title,
          status,
          reviewRequiredRole,
          updatedAt: now(),
        },
      })
      const { propertyCode = null } = record
      publishListing(world, user, { id, status, propertyCode }, input)
      return id
    }
    return c.json({ id: recognised(c, world, input, publish) })
  })
}
