import type { DashboardReport } from '@/firm/home/queries'
import type { DashboardRecordPage } from '@/firm/home/recordQueries'
import { signedIn } from '../../auth'
import type { RouteFamily } from '../../context'
import { numberedPage } from '../../lists'
import { createdAt, metric, overTime, periodOf, reportFor, tally, within } from '../../rules/figures'

/** A customer's overview. */
export const myDashboardRoutes: RouteFamily = (api, { world }) => {
  api.get('/me/dashboard', (c) => {
    const user = signedIn(c)
    const period = periodOf(c)
    const { chart, link, frame } = reportFor('/user/account/activity', period)
    const own = <T extends { userId: string | null }>(records: T[]) =>
      records.filter(({ userId }) => userId === user.id)
    const saved = own(world.savedListings)
    const asked = own(world.enquiries).map(createdAt).filter(within(period))
    const areas = saved.flatMap(({ listingId }) => {
      const home = world.listings.find(({ id }) => id === listingId)
      return world.localities.find(({ id }) => id === home?.localityId)?.name ?? []
    })
    return c.json<DashboardReport>({
      ...frame,
      metrics: [
        metric('saved', 'Saved homes', saved.length, '/user/account/saved', 'Homes that you saved.'),
        metric('enquiries', 'Enquiries', asked.length, '/user/account/enquiries', 'Questions that you sent.'),
        metric(
          'searches',
          'Saved searches',
          own(world.savedSearches).length,
          '/user/account/searches',
          'Searches that you saved.',
        ),
        metric(
          'viewed',
          'Homes viewed',
          own(world.viewedListings).length,
          link('viewed'),
          'Homes that you looked at.',
        ),
      ],
      charts: [
        chart('saved', 'Where your saved homes are', 'donut', 'current', tally(areas)),
        chart('enquiries', 'Enquiries', 'line', 'period', overTime(asked, period)),
      ],
    })
  })

  api.get('/me/dashboard/records', (c) => {
    const user = signedIn(c)
    const inPeriod = within(periodOf(c))
    const { chart, value } = c.req.query()
    const own = <T extends { userId: string | null }>(records: T[]) =>
      records.filter(({ userId }) => userId === user.id)
    const asked = own(world.enquiries).filter(({ createdAt }) => inPeriod(createdAt))
    const seen = chart === 'saved' ? world.savedListings : world.viewedListings
    const records =
      chart === 'saved' || chart === 'viewed'
        ? own(seen).map(({ listingId }) => ({
            id: listingId,
            listingId,
            detail: null,
            at: new Date().toISOString(),
          }))
        : asked.map(({ id, listingId, status, createdAt }) => ({
            id,
            listingId,
            detail: status,
            at: createdAt,
          }))
    const found = records.flatMap(({ id, listingId, detail, at }) => {
      const home = world.listings.find((each) => each.id === listingId)
      const area = world.localities.find(({ id }) => id === home?.localityId)?.name
      if (!home || (chart === 'saved' && value && value !== area)) return []
      return [{ id, label: home.title, detail: detail ?? area, at, href: `/user/property/${home.slug}` }]
    })
    const { items, total } = numberedPage(c, found)
    return c.json<DashboardRecordPage>({ total, items })
  })
}
