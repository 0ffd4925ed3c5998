import type { ConsumerVisit } from './queries'

export const isUpcoming = ({ scheduledAt, status }: ConsumerVisit, now: number): boolean =>
  Date.parse(scheduledAt) > now && (status === 'SCHEDULED' || status === 'CONFIRMED')
