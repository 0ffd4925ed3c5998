import { inventoryDate } from '@/domain'
import { newId } from '../clock'
import type { Lead } from '../seed/leadRecords'
import type { PublicListing } from '../seed/listings'
import type { Tenancy } from '../seed/tenancies'
import type { World } from '../state'
import { ownerOf } from './owners'

/** The same day so many months later, or the last one of a shorter month. */
export function monthsLater(day: string, months: number): string {
  const [year, month, date] = day.split('-').map(Number) as [number, number, number]
  const last = new Date(Date.UTC(year, month - 1 + months + 1, 0)).getUTCDate()
  return new Date(Date.UTC(year, month - 1 + months, Math.min(date, last))).toISOString().slice(0, 10)
}

/** The tenant leaves: today, unless the lease was over before. */
export function endTenancy(lease: Tenancy) {
  const endDate = [lease.endDate, inventoryDate()].sort()[0]
  Object.assign(lease, { status: 'ENDED', endDate })
}

/** A home that was let to a client begins its lease today, for eleven months. */
export function startTenancy(world: World, lead: Lead, listing: PublicListing) {
  const isLet = world.tenancies.some(
    ({ listingId, status, tenantPhone }) =>
      listingId === listing.id && status === 'ACTIVE' && tenantPhone === lead.phone,
  )
  if (listing.purpose !== 'RENT' || isLet) return
  const startDate = inventoryDate()
  world.tenancies.unshift({
    id: newId(),
    firmId: lead.firmId,
    ownerId: ownerOf(world, listing)?.id ?? null,
    listingId: listing.id,
    tenantName: lead.name,
    tenantPhone: lead.phone,
    rent: listing.price,
    startDate,
    endDate: monthsLater(startDate, 11),
    status: 'ACTIVE',
  })
}
