import type { z } from 'zod'
import { enquirySchema, normalizeIndianPhone } from '@/domain'
import { body } from '../body'
import type { RouteFamily } from '../context'
import { notFound } from '../errors'
import { tell } from '../leads'
import { newLead } from '../seed/leadRecords'
import type { PublicListing } from '../seed/listings'

export const enquiryRoutes: RouteFamily = (api, server) => {
  const { world, print } = server
  api.post('/enquiries', async (c) => {
    const input = await body(c, enquirySchema)
    const listing = world.listings.find(({ id }) => id === input.listingId)
    if (input.listingId && !listing) throw notFound('Listing')
    const now = new Date().toISOString()
    world.enquiries.unshift({
      ...input,
      id: crypto.randomUUID(),
      userId: c.var.user?.id ?? null,
      firmId: listing?.firmId ?? input.organizationId ?? null,
      status: 'NEW',
      createdAt: now,
    })
    print(`Enquiry from ${input.name}${listing ? ` about "${listing.title}"` : ''}`)
    if (listing?.firmId) addLead(listing, input)
    return c.json({ ok: true })
  })

  /** The firm finds an enquiry among its leads. */
  const addLead = (listing: PublicListing, input: z.output<typeof enquirySchema>) => {
    const lead = newLead({
      firmId: listing.firmId!,
      reference: `L-${2_000 + world.leads.length}`,
      name: input.name,
      phone: normalizeIndianPhone(input.phone) ?? input.phone,
      email: input.email || null,
      source: 'WEBSITE',
      sourceDetail: listing.title,
      notes: input.message ?? null,
      listingId: listing.id,
    })
    world.leads.unshift(lead)
    const admins = world.users.filter(({ firmId, role }) => firmId === lead.firmId && role === 'BROKER_ADMIN')
    tell(
      server,
      lead,
      admins.map(({ id }) => id),
      'LEAD_NEW',
      'New enquiry',
    )
  }
}
