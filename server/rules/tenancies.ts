import { inventoryDate } from '@/domain'
import { newId } from '../clock'
import type { Lead } from '../seed/leadRecords'
import type { PublicListing } from '../seed/listings'
import type { PropertyOwner } from '../seed/tenancies'
import type { World } from '../state'

/** The same day so many months later, or the last one of a shorter month. */
export function monthsLater(day: string, months: number): string {
  const [year, month, date] = day.split('-').map(Number) as [number, number, number]
  const last = new Date(Date.UTC(year, month - 1 + months + 1, 0)).getUTCDate()
  return new Date(Date.UTC(year, month - 1 + months, Math.min(date, last))).toISOString().slice(0, 10)
}

/** The owner is known from the property's contacts; a listing without one has none. */
function ownerOf(world: World, listing: PublicListing): PropertyOwner | undefined {
  const record = world.inventory.find(({ publishedListingId }) => publishedListingId === listing.id)
  const contact = record?.contacts?.find(({ role }) => role === 'OWNER')
  const { firmId } = listing
  const account = world.users.find(({ id }) => id === record?.ownerUserId)
  const phone = contact?.phone ?? account?.phone?.replaceAll(' ', '')
  if (!phone || !firmId) return
  let owner = world.owners.find((each) => each.firmId === firmId && each.phone === phone)
  if (!owner) {
    const name = contact?.name || record?.ownerName || account?.name || phone
    owner = { id: newId(), firmId, name, phone, email: null, notes: null, listingIds: [], key: newId() }
    world.owners.unshift(owner)
  }
  if (!owner.listingIds.includes(listing.id)) owner.listingIds.push(listing.id)
  return owner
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
