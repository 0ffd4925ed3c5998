const HOUR = 60
const DAY = 24 * HOUR

/** 45 min, 3 घंटे or 2 दिन. */
export function responseTime(minutes: number | null): string {
  if (minutes === null) return '—'
  if (minutes < HOUR) return `${minutes} min`
  return minutes < DAY ? `${Math.round(minutes / HOUR)} घंटे` : `${Math.round(minutes / DAY)} दिन`
}
