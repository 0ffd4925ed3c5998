import { useQuery } from '@tanstack/react-query'
import { DRAFT_PAGE_SIZE, localDrafts, preservedDraftCounts } from '@/drafts/store'
import { useCursorPages } from '@/session/paging'

const REFRESH_MS = 3000

/** The cursor is the last row's time and id. */
async function draftPage(cursor: string) {
  const [time, id = ''] = cursor.split(' ')
  const items = await localDrafts(cursor ? { updated_at: Number(time), id } : null)
  const last = items.length === DRAFT_PAGE_SIZE ? items.at(-1) : undefined
  return { items, nextCursor: last && `${last.updated_at} ${last.id}` }
}

/** Everything that the account has stored on this phone, newest first. */
export const useLocalDrafts = () =>
  useCursorPages({
    queryKey: ['local-drafts'],
    queryFn: draftPage,
    staleTime: 0,
    refetchInterval: REFRESH_MS,
  })

export const usePreservedDraftCounts = () =>
  useQuery({
    queryKey: ['preserved-draft-counts'],
    queryFn: preservedDraftCounts,
    staleTime: 0,
    refetchInterval: REFRESH_MS,
  })
