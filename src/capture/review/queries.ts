import { keepPreviousData, type QueryKey, useQuery } from '@tanstack/react-query'
import { path } from '@/domain'
import { api, post, qs } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import type { AccountContext } from '@/session/store'
import type { ImportBatch } from './records'
import type { Review, ReviewDestination } from './reviewRules'

const READ_AGAIN_MS = 5000

type Place = { page: number; sourcePage: string | null; pendingOnly: boolean }

/** Read again and again while somebody looks at it, not below another page. */
export const useImport = (id: string, { page, sourcePage, pendingOnly }: Place, isSeen: boolean) =>
  useQuery({
    queryKey: ['import', id, page, sourcePage, pendingOnly],
    queryFn: () =>
      api<ImportBatch>(
        path`/imports/${id}` +
          qs({ page, sourcePage, reviewState: pendingOnly ? 'NEEDS_REVIEW' : undefined }),
      ),
    placeholderData: keepPreviousData,
    refetchInterval: isSeen && READ_AGAIN_MS,
  })

/** Reads the source once more, for looking only; gives the source to look at. */
export const previewImport = (id: string) => post<{ id: string }>(path`/imports/${id}/preview`)

export const retryImport = (id: string) => post(path`/imports/${id}/retry`)

type Verdict = 'save' | 'approve' | 'ignore'

export function sendReview(
  { entryId, entities, expectedUpdatedAt }: Review,
  verdict: Verdict,
  destination: ReviewDestination,
  ownerContext: AccountContext,
) {
  const ignore = verdict === 'ignore'
  const body = { entities: ignore ? [] : entities, ignore, expectedUpdatedAt, destination }
  return verdict === 'save'
    ? api<{ updatedAt?: string }>(path`/imports/entries/${entryId}`, { method: 'PATCH', body, ownerContext })
    : api<{ updatedAt?: string }>(path`/imports/entries/${entryId}/approve`, { body, ownerContext })
}

const REVIEWED_KEYS: QueryKey[] = [
  ['import'],
  ['ledger'],
  ['inventory-folders'],
  ['inventory-folder-items'],
  ['broker-requirements'],
]

export const refreshReviewed = () =>
  Promise.all(REVIEWED_KEYS.map((queryKey) => queryClient.invalidateQueries({ queryKey })))
