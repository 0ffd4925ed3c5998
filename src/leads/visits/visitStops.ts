import {
  type InventoryRecord,
  MAX_VISIT_PROPERTIES,
  type VisitPropertySnapshot,
  type VisitStop,
  visitInventoryTitle,
  visitShortlistedIds,
  visitShortlistStops,
} from '@/domain'
import type { SiteVisit } from '../records'

/** A picked property becomes the last stop: each stands in a tour once, and a tour has its limit. */
export const addStop = (stops: InventoryRecord[], picked: InventoryRecord): InventoryRecord[] =>
  stops.length >= MAX_VISIT_PROPERTIES || stops.some(({ id }) => id === picked.id)
    ? stops
    : [...stops, picked]

/** The stops of a visit in visiting order; `remainingOnly` leaves out those that the client shortlisted. */
export function itineraryStops(snapshot?: VisitPropertySnapshot | null, remainingOnly = false): VisitStop[] {
  const done = remainingOnly ? visitShortlistedIds(snapshot) : []
  return visitShortlistStops(snapshot).filter(({ id }) => !done.includes(id))
}

/** An address that only repeats the title says nothing. */
export const stopAddress = ({ address, title }: VisitStop): string | null =>
  address && address !== title ? address : null

/** The visits out of which a client can have shortlisted something. */
export const shortlistVisits = (visits: readonly SiteVisit[] = []): SiteVisit[] =>
  visits.filter(
    ({ status, propertySnapshot }) =>
      status === 'COMPLETED' && visitShortlistStops(propertySnapshot).length > 0,
  )

/** The order alone is no change. */
export const shortlistChanged = (saved: readonly string[], selected: readonly string[]): boolean =>
  saved.length !== selected.length || selected.some((id) => !saved.includes(id))

const addressOf = ([first]: readonly InventoryRecord[]): string =>
  first ? first.address || visitInventoryTitle(first) : ''

/** People meet at the first stop, until somebody types another place. */
export const meetingPointAfter = (
  typed: string,
  before: readonly InventoryRecord[],
  after: readonly InventoryRecord[],
): string => (typed === addressOf(before) ? addressOf(after) : typed)
