import { brokerageCost, dealCommission } from '@/domain'
import type { Deal as DealReply, ReportFile } from '@/leads/money/queries'
import { makeClients } from './clients'
import type { Lead } from './leadRecords'
import { type PublicListing, seedListings } from './listings'

export type Deal = Omit<DealReply, 'lead' | 'agent'> & {
  firmId: string
  leadId: string
  agentId: string | null
  /** When the lead was won. */
  closedAt: string | null
}

/** A file of the reports that somebody is about to open. */
type ReportFileWish = ReportFile & { firmId: string; from: string; to: string; until: number }

type Home = Pick<PublicListing, 'title' | 'purpose' | 'price'> &
  Partial<Pick<PublicListing, 'brokerageType' | 'brokerageAmount'>>

/** What a won lead brings: the brokerage that the home's page names, else a month's rent, or a hundredth of the price. */
export function newDeal(lead: Lead, listing?: Home): Deal {
  const { requirement: wish } = lead
  const purpose = listing?.purpose ?? wish?.purpose
  const home = wish?.bedrooms?.length ? `${wish.bedrooms.join('/')} BHK` : 'Home'
  const where = wish?.localityNames?.[0]
  return {
    id: `deal-${lead.id}`,
    firmId: lead.firmId,
    leadId: lead.id,
    agentId: lead.assignedToId,
    title: listing?.title ?? `${home}${purpose === 'RENT' ? ' on rent' : ''}${where ? ` · ${where}` : ''}`,
    status: 'CLOSED',
    dealValue: listing?.price ?? wish?.maxBudget ?? 0,
    commissionAmount:
      listing?.purpose === 'RENT' && listing.brokerageType
        ? brokerageCost(listing.brokerageType, listing.price, listing.brokerageAmount)
        : null,
    commissionPct: purpose === 'SALE' ? 1 : 100,
    commissionReceived: null,
    notes: null,
    closedAt: new Date().toISOString(),
  }
}

/** A day between the first call and today, the same at every start. */
const settled = ({ createdAt }: Lead) =>
  new Date(Date.parse(createdAt) + (Date.now() - Date.parse(createdAt)) * 0.9).toISOString()

/** Won leads and their commission: collected, in part, not yet. */
export function seedDeals() {
  const listings = seedListings()
  const deals = makeClients()
    .filter(({ stage }) => ['WON', 'NEGOTIATION', 'LOST'].includes(stage))
    .flatMap((lead, index): Deal[] => {
      const deal = newDeal(
        lead,
        listings.find(({ id }) => id === lead.listingId),
      )
      if (lead.stage === 'LOST')
        return index % 3 ? [] : [{ ...deal, status: 'CANCELLED', closedAt: null, notes: lead.lostReason }]
      if (lead.stage === 'NEGOTIATION') return index % 2 ? [] : [{ ...deal, status: 'OPEN', closedAt: null }]
      const commission = dealCommission(deal)
      return [
        {
          ...deal,
          closedAt: settled(lead),
          commissionReceived: [commission, null, Math.round(commission / 2)][index % 3],
          notes: index % 4 ? null : 'Owner pays the other half after the first rent.',
        },
      ]
    })
  return { deals, reportFiles: new Map<string, ReportFileWish>() }
}
