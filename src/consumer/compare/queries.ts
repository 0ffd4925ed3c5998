import { useQueries } from '@tanstack/react-query'
import { path } from '@/domain'
import { ApiError, api } from '@/session/client'
import { useOffline } from '@/session/connection'
import { useSavedHomes } from '../account/queries'
import type { PropertyListing } from '../property/queries'
import type { MaybeHome } from './compareRules'

const isGone = (error: unknown) => error instanceof ApiError && (error.status === 404 || error.status === 410)

/** The homes in the order of their ids. What the saved homes tell of them stands there until all is known. */
export function useComparedHomes(ids: string[]) {
  const offline = useOffline()
  const saved = useSavedHomes(true).data
  const replies = useQueries({
    queries: ids.map((id) => ({
      queryKey: ['listing', id, 'compared'],
      // Comparing a home is not yet looking at it.
      queryFn: () => api<PropertyListing>(`${path`/listings/${id}`}?track=0`),
      retry: (times: number, error: Error) => times < 1 && !isGone(error),
    })),
  })
  const homes = replies.map(
    ({ data, error }, index): MaybeHome =>
      isGone(error) ? null : (data ?? saved?.find(({ id }) => id === ids[index])),
  )
  const failed = replies.filter(({ error }) => error && !isGone(error))
  const isWhole = homes.every((home) => home !== undefined)
  return {
    homes,
    isPending: !isWhole && !failed.length,
    /** What is there stays while offline, which the strip below the page tells; a home that is gone is no failure. */
    error: offline && isWhole ? null : failed[0]?.error,
    retry: () => failed.forEach(({ refetch }) => void refetch()),
  }
}
