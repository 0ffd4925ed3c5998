import { enquirySchema } from '@/domain'
import { body } from '../body'
import type { RouteFamily } from '../context'
import { customerLead } from '../customerLeads'
import { notFound } from '../errors'

export const enquiryRoutes: RouteFamily = (api, server) => {
  const { world, print } = server
  api.post('/enquiries', async (c) => {
    const input = await body(c, enquirySchema)
    const listing = world.listings.find(({ id }) => id === input.listingId)
    if (input.listingId && !listing) throw notFound('Listing')
    if (input.projectId && !world.projects.some(({ id }) => id === input.projectId)) throw notFound('Project')
    const firmId = listing?.firmId ?? input.organizationId ?? null
    world.enquiries.unshift({
      ...input,
      id: crypto.randomUUID(),
      userId: c.var.user?.id ?? null,
      firmId,
      status: 'NEW',
      createdAt: new Date().toISOString(),
    })
    print(`Enquiry from ${input.name}${listing ? ` about "${listing.title}"` : ''}`)
    if (firmId) customerLead(server, firmId, listing, input, 'New enquiry')
    return c.json({ ok: true })
  })
}
