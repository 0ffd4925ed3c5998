import { newId } from '../clock'
import type { StockRecord } from '../seed/inventory'
import type { PropertyOwner } from '../seed/tenancies'
import type { World } from '../state'

/** Whose property it is, as its contacts say; without one nobody is known. */
export function ownerOf(world: World, record: StockRecord): PropertyOwner | undefined {
  const { firmId, publishedListingId: listingId, ownerName } = record
  const contact = record.contacts?.find(({ role }) => role === 'OWNER')
  const account = world.users.find(({ id }) => id === record.ownerUserId)
  const phone = contact?.phone ?? account?.phone?.replaceAll(' ', '')
  const own = world.owners.filter((each) => each.firmId === firmId)
  let owner =
    // Their number may have been corrected since.
    own.find(({ listingIds }) => listingId && listingIds.includes(listingId)) ??
    own.find((each) => each.phone === phone)
  if (!owner && phone) {
    const name = contact?.name || ownerName || account?.name || phone
    owner = { id: newId(), firmId, name, phone, email: null, notes: null, listingIds: [], key: newId() }
    world.owners.unshift(owner)
  }
  if (owner && listingId && !owner.listingIds.includes(listingId)) owner.listingIds.push(listingId)
  return owner
}
