import type { InventoryValues } from '../inventory/inventory'
import { type BrokerRequirementValues, offeredRequirement } from './offers'

export const DEMAND_WORDS = { SALE: 'purchase requirement', RENT: 'rental requirement' }

/** What a client looks for, as one line: "3 BHK · rental requirement · Sector 45". */
export const demandTitle = (
  rooms: string | undefined,
  purpose: 'SALE' | 'RENT' | null | undefined,
  localities: readonly string[],
): string =>
  [rooms, purpose ? DEMAND_WORDS[purpose] : 'requirement', localities.join(', ')]
    .filter(Boolean)
    .join(' · ')
    .slice(0, 200)

const MADE_BY_READING = /^(?:(?:purchase |rental )?requirement|(?:.+ split and )?review)$/

/** A title that was made of the facts follows them when they are corrected; one that somebody wrote stays. */
function currentTitle({ title, bedrooms, roomKind, ...demand }: BrokerRequirementValues) {
  const parts = title?.split(' · ') ?? []
  if (!parts.some((part) => MADE_BY_READING.test(part))) return title
  // "2.5 BHK" is no count of bedrooms, and stands in the title only.
  const unclear = parts.find((part) => /^\d+\.\d/.test(part))
  const rooms = bedrooms.length ? `${bedrooms.join('/')} ${roomKind ?? 'BHK'}` : unclear
  return demandTitle(rooms, demand.purpose, demand.localityNames)
}

/** Whom to call about an offer: its owner, or whoever else has a phone. */
function contactOf({ ownerName, ownerPhone, contacts = [] }: InventoryValues) {
  if (ownerName || ownerPhone) return {}
  const reachable = contacts.filter(({ phone }) => phone)
  const person = reachable.find(({ role }) => role === 'OWNER') ?? reachable[0]
  return { contactName: person?.name, contactPhone: person?.phone }
}

/** A requirement with what follows from what people write: of an offer all but its property, of a demand its title. */
export function completeRequirement(written: BrokerRequirementValues): BrokerRequirementValues {
  const { intent, offerDetails, leadId, expectedRevision } = written
  if (intent === 'DEMAND') return { ...written, title: currentTitle(written) }
  if (!offerDetails) return written
  return { ...offeredRequirement(offerDetails), ...contactOf(offerDetails), leadId, expectedRevision }
}
