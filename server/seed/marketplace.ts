import type { EnquiryInput, ReportInput, SavedSearchInput } from '@/domain'
import { seedBrokers } from './brokers'
import { seedHomepage } from './homepage'
import { seedListings } from './listings'
import { seedLocalities, seedProjects } from './places'

export type Enquiry = EnquiryInput & {
  id: string
  userId: string | null
  firmId: string | null
  status: 'NEW' | 'RESPONDED' | 'CLOSED'
  createdAt: string
}

/** A conversation of a customer with a firm; the times tell who wrote last. */
export interface ChatThread {
  id: string
  userId: string
  firmId: string
  lastMessageAt: string
  /** When the customer wrote last. */
  lastInboundAt: string | null
  lastPreview: string
}

const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()
const asked = ago(190)

/** Homes to let and for sale, the places and firms around them, and what customers did there. */
export const seedMarketplace = () => ({
  localities: seedLocalities(),
  projects: seedProjects(),
  listings: seedListings(),
  homepage: seedHomepage(),
  ...seedBrokers(),
  savedListings: ['listing-1', 'listing-6', 'listing-9'].map((listingId) => ({
    userId: 'u-aditya',
    listingId,
  })),
  viewedListings: ['listing-6', 'listing-2', 'listing-1', 'listing-7'].map((listingId) => ({
    userId: 'u-aditya',
    listingId,
  })),
  savedSearches: [] as (SavedSearchInput & { id: string; userId: string })[],
  enquiries: [] as Enquiry[],
  listingReports: [] as (ReportInput & { userId: string })[],
  chatThreads: [
    {
      id: 'chat-1',
      userId: 'u-aditya',
      firmId: 'firm-aravali',
      lastMessageAt: ago(25),
      lastInboundAt: asked,
      lastPreview: 'The floor is free on Saturday. Shall we say eleven?',
    },
    {
      id: 'chat-2',
      userId: 'u-aditya',
      firmId: 'firm-neem',
      lastMessageAt: asked,
      lastInboundAt: asked,
      lastPreview: 'Thank you, I will talk to my family.',
    },
  ] as ChatThread[],
})
