import type { CoBrokingStatus } from '@/firm/network/queries'

/** A home that its firm lets others work on; without a share the usual half counts. */
interface SharedListing {
  listingId: string
  sharePct: number | null
}

export interface SharingRequest {
  id: string
  listingId: string
  /** The firm that asks. */
  firmId: string
  status: CoBrokingStatus
  sharePct: number
  message: string | null
}

const shared: SharedListing[] = [
  { listingId: 'listing-2', sharePct: 40 },
  { listingId: 'listing-5', sharePct: 50 },
  { listingId: 'listing-6', sharePct: null },
  { listingId: 'listing-7', sharePct: 30 },
  { listingId: 'listing-8', sharePct: 50 },
  { listingId: 'listing-10', sharePct: 45 },
  { listingId: 'listing-12', sharePct: null },
  { listingId: 'listing-16', sharePct: 35 },
  { listingId: 'listing-21', sharePct: 50 },
  { listingId: 'listing-28', sharePct: 25 },
]

type Row = [
  listingId: string,
  firmId: string,
  status: CoBrokingStatus,
  sharePct: number,
  message?: string | null,
]

const rows: Row[] = [
  [
    'listing-5',
    'firm-neem',
    'PENDING',
    50,
    'एक परिवार इसी हफ़्ते shift होना चाहता है — 3 लोग, company lease. Can we show it on Saturday morning?',
  ],
  ['listing-10', 'firm-nest', 'PENDING', 45],
  ['listing-1', 'firm-banyan', 'ACCEPTED', 40, 'Client from Bengaluru, moves in March.'],
  ['listing-15', 'firm-doab', 'CLOSED', 50],
  ['listing-19', 'firm-neem', 'REJECTED', 30],
  ['listing-8', 'firm-aravali', 'PENDING', 50],
  ['listing-7', 'firm-aravali', 'ACCEPTED', 30],
  ['listing-12', 'firm-aravali', 'REJECTED', 50],
]

/** Homes that firms share, and who asked to. */
export const seedCobroking = () => ({
  sharedListings: structuredClone(shared),
  sharingRequests: rows.map(
    ([listingId, firmId, status, sharePct, message = null], index): SharingRequest => ({
      id: `sharing-${index + 1}`,
      listingId,
      firmId,
      status,
      sharePct,
      message,
    }),
  ),
})
