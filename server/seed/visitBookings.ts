import { INDIA_OFFSET, type VisitStatus, videoRoomUrl } from '@/domain'

/** A visit that a customer booked on a home's page. */
interface VisitBooking {
  id: string
  userId: string
  listingId: string
  firmId: string
  scheduledAt: string
  mode: 'IN_PERSON' | 'VIDEO'
  status: VisitStatus
  /** The room of a video visit. */
  meetingUrl: string | null
  /** The same visit in the firm's calendar. */
  visitId: string | null
}

const DAY = 86_400_000
const HOUR = 3_600_000

/** The instant of an hour in India, so many days from today. */
export const hourInIndia = (days: number, hour: number): string => {
  const today = Math.floor((Date.now() + INDIA_OFFSET) / DAY)
  return new Date((today + days) * DAY + hour * HOUR - INDIA_OFFSET).toISOString()
}

type Row = [
  listingId: string,
  firmId: string,
  days: number,
  hour: number,
  status: VisitStatus,
  video?: 'VIDEO',
]

const rows: Row[] = [
  ['listing-16', 'firm-banyan', 2, 11, 'CONFIRMED'],
  ['listing-14', 'firm-nest', 3, 17, 'CONFIRMED', 'VIDEO'],
  ['listing-2', 'firm-banyan', 5, 12, 'SCHEDULED'],
  ['listing-5', 'firm-aravali', -4, 16, 'COMPLETED'],
  ['listing-7', 'firm-neem', -9, 10, 'CANCELLED'],
  ['listing-3', 'firm-nest', -15, 18, 'NO_SHOW', 'VIDEO'],
]

export const seedVisitBookings = () => ({
  visitBookings: rows.map(
    ([listingId, firmId, days, hour, status, video], index): VisitBooking => ({
      id: `visit-booking-${index + 1}`,
      userId: 'u-aditya',
      listingId,
      firmId,
      scheduledAt: hourInIndia(days, hour),
      mode: video ?? 'IN_PERSON',
      status,
      meetingUrl: video ? videoRoomUrl(crypto.randomUUID()) : null,
      visitId: null,
    }),
  ),
})
