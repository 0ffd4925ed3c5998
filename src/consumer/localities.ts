import type { LocalityPlace } from '@/inventory/queries'

/** The first localities whose name or part of the city has the words in it. */
export function matchingPlaces(places: readonly LocalityPlace[] = [], words: string, most: number) {
  const wanted = words.trim().toLowerCase()
  return places
    .filter(({ name, zone }) => `${name}\n${zone ?? ''}`.toLowerCase().includes(wanted))
    .slice(0, most)
}
