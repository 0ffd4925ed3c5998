import type { ConsumerVisit } from './queries'

const format = new Intl.DateTimeFormat('en-IN', {
  timeZone: 'Asia/Kolkata',
  weekday: 'short',
  day: 'numeric',
  month: 'short',
  hour: 'numeric',
  minute: '2-digit',
})

/** Sat, 27 Dec, 4:30 pm: on India's clocks, wherever the phone is. */
export const visitTime = (instant: string): string => {
  const at = new Date(instant)
  return Number.isNaN(at.getTime()) ? '—' : format.format(at)
}

export const isUpcoming = ({ scheduledAt, status }: ConsumerVisit, now: number): boolean =>
  Date.parse(scheduledAt) > now && (status === 'SCHEDULED' || status === 'CONFIRMED')
