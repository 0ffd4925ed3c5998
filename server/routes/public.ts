import { PROPERTY_TYPE_CATEGORY, PROPERTY_TYPE_LABELS, PROPERTY_TYPES } from '@/domain'
import type { Ctx, RouteFamily } from '../context'
import { notFound } from '../errors'
import { mediaUrl } from '../media'
import type { Section } from '../seed/homepage'
import {
  brokerTile,
  isShown,
  kmBetween,
  listingTile,
  localityTile,
  mayCall,
  projectTile,
} from './marketplace'

const amenities: [key: string, label: string, category: 'flat' | 'commercial' | 'common'][] = [
  ['lift', 'Lift', 'common'],
  ['power_backup', 'Power backup', 'common'],
  ['parking', 'Parking', 'common'],
  ['security', 'Security', 'common'],
  ['wifi', 'Wi-Fi', 'common'],
  ['gym', 'Gym', 'flat'],
  ['pool', 'Swimming pool', 'flat'],
  ['club_house', 'Club house', 'flat'],
  ['park', 'Park', 'flat'],
  ['garden', 'Garden', 'flat'],
  ['servant_room', 'Servant room', 'flat'],
  ['laundry', 'Laundry', 'flat'],
  ['meals', 'Meals', 'flat'],
  ['housekeeping', 'Housekeeping', 'flat'],
  ['meeting_room', 'Meeting room', 'commercial'],
  ['pantry', 'Pantry', 'commercial'],
]

const budgets = {
  RENT: [10_000, 20_000, 30_000, 50_000, 75_000, 100_000, 200_000],
  SALE: [5_000_000, 10_000_000, 20_000_000, 50_000_000, 100_000_000],
}

/** The marketplace's pages that need no sign-in; the listings themselves are in listings.ts. */
export const publicRoutes: RouteFamily = (api, { world }) => {
  const bySlug = <T extends { id: string; slug: string }>(
    records: T[],
    key: string | undefined,
    what: string,
  ) => {
    const record = records.find(({ id, slug }) => slug === key || id === key)
    if (!record) throw notFound(what)
    return record
  }
  const shownListings = () => world.listings.filter(isShown)

  /** What a section shows, read from the records of the moment. */
  const dataOf = (c: Ctx, { type }: Section): unknown => {
    switch (type) {
      case 'HERO':
        return {
          listings: shownListings().length,
          localities: world.localities.length,
          brokers: world.brokerProfiles.filter(({ verification }) => verification === 'VERIFIED').length,
        }
      case 'LOCALITIES':
        return world.localities.slice(0, 10).map((locality) => localityTile(c, world, locality))
      case 'FEATURED_LISTINGS':
        return shownListings()
          .filter(({ isFeatured }) => isFeatured)
          .map((listing) => listingTile(c, world, listing))
      case 'FEATURED_PROJECTS':
        return world.projects.map((project) => projectTile(c, world, project))
      case 'TOP_BROKERS':
        return world.brokerProfiles.map((profile) => brokerTile(c, world, profile))
      default:
        return undefined
    }
  }

  api.get('/public/homepage', (c) =>
    c.json(
      world.homepage.map((section) => {
        const { background, image, ...config } = section.config ?? {}
        return {
          ...section,
          data: dataOf(c, section),
          config: {
            ...config,
            ...(typeof background === 'string' && { backgroundUrl: mediaUrl(c, background) }),
            ...(typeof image === 'string' && { imageUrl: mediaUrl(c, image) }),
          },
        }
      }),
    ),
  )

  api.get('/public/taxonomies', (c) =>
    c.json({
      propertyTypes: PROPERTY_TYPES.map((value) => ({
        value,
        label: PROPERTY_TYPE_LABELS[value],
        category: PROPERTY_TYPE_CATEGORY[value],
      })),
      amenities: amenities.map(([key, label, category]) => ({ key, label, category })),
      budgets,
    }),
  )

  api.get('/public/suggest', (c) => {
    const words = (c.req.query('q') ?? '').trim().toLowerCase()
    const fits = ({ name }: { name: string }) => words !== '' && name.toLowerCase().includes(words)
    return c.json({
      localities: world.localities
        .filter(fits)
        .slice(0, 6)
        .map(({ id, slug, name, zone }) => ({ id, slug, name, zone })),
      projects: world.projects
        .filter(fits)
        .slice(0, 4)
        .map((project) => projectTile(c, world, project)),
    })
  })

  api.get('/public/localities', (c) =>
    c.json(
      world.localities.map(({ id, slug, name, zone, latitude, longitude }) => ({
        id,
        slug,
        name,
        zone,
        latitude,
        longitude,
      })),
    ),
  )

  api.get('/public/localities/:slug', (c) => {
    const locality = bySlug(world.localities, c.req.param('slug'), 'Locality')
    const { avgRent2Bhk } = locality
    const month = (back: number) => {
      const date = new Date()
      date.setUTCDate(1)
      date.setUTCMonth(date.getUTCMonth() - back)
      return date.toISOString().slice(0, 7)
    }
    return c.json({
      ...localityTile(c, world, locality),
      avgRent: Math.round(avgRent2Bhk * 1.15),
      rentByBhk: [0.62, 1, 1.45, 2.1].map((factor, index) => ({
        bedrooms: index + 1,
        avgRent: Math.round((avgRent2Bhk * factor) / 500) * 500,
      })),
      priceTrend: Array.from({ length: 12 }, (_, index) => ({
        month: month(11 - index),
        avgPsf: Math.round(locality.avgPsf * (0.92 + index * 0.0073 + Math.sin(index * 1.9) * 0.006)),
      })),
      nearby: world.localities
        .filter((other) => other !== locality)
        .map(({ id, slug, name, latitude, longitude }) => ({
          id,
          slug,
          name,
          latitude,
          longitude,
          km: Math.round(kmBetween(locality, { latitude, longitude }) * 10) / 10,
        }))
        .sort((a, b) => a.km - b.km)
        .slice(0, 5),
      projects: world.projects
        .filter(({ localityId }) => localityId === locality.id)
        .map((project) => projectTile(c, world, project)),
      brokers: world.brokerProfiles
        .filter(({ localityIds }) => localityIds.includes(locality.id))
        .map((profile) => brokerTile(c, world, profile)),
    })
  })

  api.get('/public/projects/:slug', (c) => {
    if (!world.config.flags.sale_listings) throw notFound('Project')
    const project = bySlug(world.projects, c.req.param('slug'), 'Project')
    return c.json({
      ...projectTile(c, world, project),
      listings: shownListings()
        .filter(({ societyName }) => societyName === project.name)
        .map((listing) => listingTile(c, world, listing)),
    })
  })

  api.get('/brokers/:slug', (c) => {
    const firm = bySlug(world.firms, c.req.param('slug'), 'Broker')
    const profile = world.brokerProfiles.find(({ firmId }) => firmId === firm.id)
    if (!profile) throw notFound('Broker')
    const listings = shownListings().filter(({ firmId }) => firmId === firm.id)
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
