import { z } from 'zod'
import {
  enquirySchema,
  type ListingSearch,
  listingSearchSchema,
  normalizeIndianPhone,
  reportSchema,
  savedSearchSchema,
} from '@/domain'
import { signedIn } from '../auth'
import { body, query } from '../body'
import type { Ctx, RouteFamily } from '../context'
import { notFound } from '../errors'
import { mediaUrl } from '../media'
import type { PublicListing } from '../seed/listings'
import { areaOf, commuteMinutes, isShown, listingTile } from './marketplace'

const perSqft = (l: PublicListing) => l.price / (areaOf(l) || Number.NaN)
const listOf = (text: string | undefined) => text?.split(',').filter(Boolean)

/** "2,5+" takes two rooms, and five or more. */
const takesBedrooms = (asked: string[], bedrooms: number | null) =>
  bedrooms !== null &&
  asked.some((each) =>
    each.endsWith('+') ? bedrooms >= Number.parseInt(each, 10) : bedrooms === Number(each),
  )

export const listingRoutes: RouteFamily = (api, { world, print }) => {
  const search = (asked: ListingSearch) => {
    const words = asked.q?.toLowerCase()
    const [types, places] = [listOf(asked.types), listOf(asked.localities)]
    const [bedrooms, furnishing, wanted] = [
      listOf(asked.bedrooms),
      listOf(asked.furnishing),
      listOf(asked.amenities),
    ]
    const commute = (l: PublicListing) => commuteMinutes(l, asked.officeHub) ?? Number.POSITIVE_INFINITY
    const found = world.listings.filter((l) => {
      const place = world.localities.find(({ id }) => id === l.localityId)
      const firm = world.firms.find(({ id }) => id === l.firmId)
      const text = [l.title, l.societyName, place?.name, place?.zone, l.refNo, l.propertyCode, firm?.name]
      return (
        isShown(l) &&
        (!words || text.join(' ').toLowerCase().includes(words)) &&
        (!asked.purpose || l.purpose === asked.purpose) &&
        (!asked.category || l.category === asked.category) &&
        (!types || types.includes(l.propertyType)) &&
        (!places || places.includes(place?.slug ?? '')) &&
        (!asked.orgId || l.firmId === asked.orgId) &&
        (asked.minPrice === undefined || l.price >= asked.minPrice) &&
        (asked.maxPrice === undefined || l.price <= asked.maxPrice) &&
        (asked.minArea === undefined || areaOf(l) >= asked.minArea) &&
        (asked.maxArea === undefined || areaOf(l) <= asked.maxArea) &&
        (!bedrooms || takesBedrooms(bedrooms, l.bedrooms)) &&
        (!furnishing || furnishing.includes(l.furnishing ?? '')) &&
        (!wanted || wanted.every((key) => l.amenities.includes(key))) &&
        (!asked.possession || l.possession === asked.possession) &&
        (!asked.postedBy || l.postedByType === asked.postedBy) &&
        (!asked.verified || l.isVerified) &&
        (!asked.visitVerified || l.visitVerifiedAt !== null) &&
        (!asked.pgGender || l.pgGender === asked.pgGender || l.pgGender === 'ANY') &&
        (!asked.pgFood || l.pgFood === asked.pgFood || l.pgFood === 'BOTH') &&
        (!asked.officeHub || commute(l) <= (asked.maxCommute ?? 45))
      )
    })
    const orders: Record<ListingSearch['sort'], (a: PublicListing, b: PublicListing) => number> = {
      relevance: (a, b) => Number(b.isFeatured) - Number(a.isFeatured),
      newest: (a, b) => b.createdAt.localeCompare(a.createdAt),
      price_asc: (a, b) => a.price - b.price,
      price_desc: (a, b) => b.price - a.price,
      area_desc: (a, b) => areaOf(b) - areaOf(a),
      psf_asc: (a, b) => perSqft(a) - perSqft(b) || 0,
      commute: (a, b) => commute(a) - commute(b) || 0,
    }
    return found.sort(orders[asked.sort])
  }

  /** A shown listing, or the user's own in any state. */
  const listingOf = (c: Ctx) => {
    const key = c.req.param('id')
    const listing = world.listings.find(({ id, slug }) => id === key || slug === key)
    if (!listing || !(isShown(listing) || manages(c, listing))) throw notFound('Listing')
    return listing
  }
  const manages = (c: Ctx, { firmId, postedById }: PublicListing) => {
    const { user } = c.var
    if (!user) return false
    return (
      postedById === user.id || (firmId !== null && firmId === user.firmId && user.role !== 'PROPERTY_OWNER')
    )
  }
  const contactOf = ({ firmId, postedById, contactPhone }: PublicListing) => {
    const profile = world.brokerProfiles.find((each) => each.firmId === firmId)
    const phone = contactPhone ?? profile?.phone ?? world.users.find(({ id }) => id === postedById)?.phone
    return { phone, whatsapp: profile ? profile.whatsapp : phone }
  }

  api.get('/listings', (c) => {
    const asked = query(c, listingSearchSchema)
    const found = search(asked)
    const start = (asked.page - 1) * asked.pageSize
    return c.json({
      items: found
        .slice(start, start + asked.pageSize)
        .map((listing) => listingTile(c, world, listing, asked.officeHub)),
      page: asked.page,
      totalPages: Math.ceil(found.length / asked.pageSize),
      total: found.length,
    })
  })
  api.get('/listings/map', (c) =>
    c.json(
      search(query(c, listingSearchSchema)).map(({ id, slug, latitude, longitude, price, title }) => ({
        id,
        slug,
        latitude,
        longitude,
        price,
        title,
      })),
    ),
  )

  const savedOf = (userId: string) =>
    world.savedListings.filter((saved) => saved.userId === userId).map(({ listingId }) => listingId)
  const tiles = (c: Ctx, ids: string[]) =>
    ids.flatMap((id) => {
      const listing = world.listings.find((each) => each.id === id)
      return listing && isShown(listing) ? [listingTile(c, world, listing)] : []
    })
  api.get('/listings/saved/ids', (c) => c.json(savedOf(signedIn(c).id)))
  api.get('/listings/saved', (c) => c.json(tiles(c, savedOf(signedIn(c).id))))
  api.get('/listings/recent', (c) => {
    const { id } = signedIn(c)
    return c.json(
      tiles(
        c,
        world.viewedListings.filter(({ userId }) => userId === id).map(({ listingId }) => listingId),
      ),
    )
  })
  const without = (c: Ctx, pairs: { userId: string; listingId: string }[], listingId: string) =>
    pairs.filter((pair) => pair.userId !== c.var.user?.id || pair.listingId !== listingId)
  api.post('/listings/:id/save', (c) => {
    const { id: userId } = signedIn(c)
    const { id: listingId } = listingOf(c)
    world.savedListings = [{ userId, listingId }, ...without(c, world.savedListings, listingId)]
    return c.json({ ok: true })
  })
  api.delete('/listings/:id/save', (c) => {
    signedIn(c)
    world.savedListings = without(c, world.savedListings, c.req.param('id'))
    return c.json({ ok: true })
  })

  api.get('/listings/:id/similar', (c) => {
    const listing = listingOf(c)
    const likeness = (other: PublicListing) =>
      Number(other.propertyType === listing.propertyType) +
      Number(other.localityId === listing.localityId) +
      Number(other.bedrooms === listing.bedrooms)
    return c.json(
      world.listings
        .filter((other) => isShown(other) && other !== listing && other.purpose === listing.purpose)
        .sort((a, b) => likeness(b) - likeness(a))
        .slice(0, 6)
        .map((other) => listingTile(c, world, other)),
    )
  })
  api.post('/listings/:id/contact', (c) => {
    if (world.config.app.listing.contactRevealRequiresLogin) signedIn(c)
    return c.json(contactOf(listingOf(c)))
  })
  api.post('/listings/:id/report', async (c) => {
    const { id } = listingOf(c)
    world.listingReports.push({ ...(await body(c, reportSchema)), listingId: id, userId: signedIn(c).id })
    return c.json({ ok: true })
  })

  api.get('/listings/:id', (c) => {
    const listing = listingOf(c)
    const { user } = c.var
    if (user && c.req.query('track') !== '0') {
      const seen = { userId: user.id, listingId: listing.id }
      world.viewedListings = [seen, ...without(c, world.viewedListings, listing.id)].slice(0, 200)
    }
    const canManage = manages(c, listing)
    const poster = world.users.find(({ id }) => id === listing.postedById)
    const firm = world.firms.find(({ id }) => id === listing.firmId)
    return c.json({
      ...listingTile(c, world, listing),
      localityAvgPsf: world.localities.find(({ id }) => id === listing.localityId)?.avgPsf,
      media: listing.photos.map((photo) => ({ url: mediaUrl(c, photo), kind: 'PHOTO' })),
      postedBy: { name: poster?.name ?? firm?.name ?? '', avatarUrl: poster?.avatarUrl ?? null },
      canManage,
      ...(canManage && { contactPhone: listing.contactPhone }),
    })
  })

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
    if (listing?.firmId) addLead(listing, input, now)
    return c.json({ ok: true })
  })

  /** The firm finds an enquiry among its leads. */
  const addLead = (listing: PublicListing, input: z.output<typeof enquirySchema>, now: string) =>
    world.leads.unshift({
      id: crypto.randomUUID(),
      firmId: listing.firmId!,
      reference: `L-${2_000 + world.leads.length}`,
      name: input.name,
      phone: normalizeIndianPhone(input.phone) ?? input.phone,
      alternatePhone: null,
      email: input.email || null,
      source: 'WEBSITE',
      stage: 'NEW',
      temperature: null,
      notes: input.message ?? null,
      assignedToId: null,
      createdAt: now,
      lastActivityAt: now,
    })

  const mySearch = (c: Ctx) => {
    const { id: userId } = signedIn(c)
    const found = world.savedSearches.find((each) => each.id === c.req.param('id') && each.userId === userId)
    if (!found) throw notFound('Saved search')
    return found
  }
  api.get('/me/saved-searches', (c) => {
    const { id } = signedIn(c)
    return c.json(world.savedSearches.filter(({ userId }) => userId === id))
  })
  api.post('/me/saved-searches', async (c) => {
    const { id: userId } = signedIn(c)
    const saved = { ...(await body(c, savedSearchSchema)), id: crypto.randomUUID(), userId }
    world.savedSearches.unshift(saved)
    return c.json(saved)
  })
  api.patch('/me/saved-searches/:id', async (c) =>
    c.json(Object.assign(mySearch(c), await body(c, z.object({ alertsEnabled: z.boolean() })))),
  )
  api.delete('/me/saved-searches/:id', (c) => {
    const found = mySearch(c)
    world.savedSearches = world.savedSearches.filter((each) => each !== found)
    return c.json({ ok: true })
  })

  /** Conversations with the marketplace's firms: the customer's own, or those of the firm. */
  api.get('/chat/threads', (c) => {
    const user = signedIn(c)
    return c.json(
      world.chatThreads
        .filter(
          ({ userId, firmId }) => userId === user.id || (user.firmId !== null && firmId === user.firmId),
        )
        .map(({ userId: _, firmId, ...thread }) => {
          const firm = world.firms.find(({ id }) => id === firmId)
          const profile = world.brokerProfiles.find((each) => each.firmId === firmId)
          const organization = firm && {
            name: firm.name,
            logoUrl: profile?.logoUrl,
            verification: profile?.verification,
          }
          return { ...thread, organization }
        })
        .sort((a, b) => b.lastMessageAt.localeCompare(a.lastMessageAt)),
    )
  })
}
