import { useQuery } from '@tanstack/react-query'
import { api } from '@/session/client'

/** A part of the city that homes are found by. */
export interface LocalityPlace {
  id: string
  slug: string
  name: string
  zone?: string | null
  latitude?: number | null
  longitude?: number | null
}

const TEN_MINUTES = 600_000

/** All of them, in the order of the platform's staff. */
export const useLocalities = () =>
  useQuery({
    queryKey: ['localities-all'],
    queryFn: () => api<LocalityPlace[]>('/public/localities', { auth: false }),
    staleTime: TEN_MINUTES,
  })

export const matchingPlaces = (places: readonly LocalityPlace[] = [], words: string, most: number) => {
  const wanted = words.trim().toLowerCase()
  return places
    .filter(({ name, zone }) => `${name}\n${zone ?? ''}`.toLowerCase().includes(wanted))
    .slice(0, most)
}
