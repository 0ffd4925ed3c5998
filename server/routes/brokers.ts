import type { RouteFamily } from '../context'
import { notFound } from '../errors'
import { brokerTile, bySlug, isShown, listingTile, mayCall } from '../marketplace'
import { mediaUrl } from '../media'

/** Firms as everyone sees them. */
export const brokerProfileRoutes: RouteFamily = (api, { world }) => {
  api.get('/brokers/:slug', (c) => {
    const firm = bySlug(world.firms, c.req.param('slug'), 'Broker')
    const profile = world.brokerProfiles.find(({ firmId }) => firmId === firm.id)
    if (!profile) throw notFound('Broker')
    const listings = world.listings.filter((listing) => isShown(listing) && listing.firmId === firm.id)
    const { cover, experienceYears, about, localityIds, whatsapp } = profile
    return c.json({
      ...brokerTile(c, world, profile),
      coverUrl: cover && mediaUrl(c, cover),
      experienceYears,
      about,
      whatsapp: mayCall(c, world) ? whatsapp : null,
      localities: world.localities
        .filter(({ id }) => localityIds.includes(id))
        .map(({ id, slug, name }) => ({ id, slug, name })),
      team: world.users
        .filter(
          ({ firmId, status, role }) =>
            firmId === firm.id && status === 'ACTIVE' && role !== 'PROPERTY_OWNER',
        )
        .map(({ id, name, avatarUrl }) => ({ id, name, avatarUrl })),
      reviews: world.brokerReviews
        .filter(({ firmId }) => firmId === firm.id)
        .map(({ id, author, createdAt, rating, comment, reply }) => ({
          id,
          user: { name: author },
          createdAt,
          rating,
          comment,
          reply,
        })),
      stats: { RENT: listings.filter(({ purpose }) => purpose === 'RENT').length },
      listings: listings.map((listing) => listingTile(c, world, listing)),
    })
  })
}
