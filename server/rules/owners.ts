import { newId } from '../clock'
import type { PublicListing } from '../seed/listings'
import type { PropertyOwner } from '../seed/tenancies'
import type { World } from '../state'

/** The owner is known from the property's contacts; a listing without one has none. */
export function ownerOf(world: World, listing: PublicListing): PropertyOwner | undefined {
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
