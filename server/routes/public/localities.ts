import type { RouteFamily } from '../../context'
import { brokerTile, bySlug, kmBetween, localityTile, projectTile } from '../../marketplace'

export const publicLocalityRoutes: RouteFamily = (api, { world }) => {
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
}
