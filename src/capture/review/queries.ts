import { keepPreviousData, type QueryKey, useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { path } from '@/domain'
import { completeReviewDraft, decodeDraft, openReviewDrafts } from '@/drafts/store'
import { api, post, qs } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { type AccountContext, captureAccountContext } from '@/session/store'
import { useApiMutation } from '@/ui'
import type { ImportBatch, ImportEntry } from './records'
import type { Review, ReviewDestination } from './reviewRules'

const READ_AGAIN_MS = 5000

type Place = { page: number; sourcePage: string | null; pendingOnly: boolean }

const fetchImport = (id: string, { page, sourcePage, pendingOnly }: Place) =>
  api<ImportBatch>(
    path`/imports/${id}` + qs({ page, sourcePage, reviewState: pendingOnly ? 'NEEDS_REVIEW' : undefined }),
  )

export const useImport = (id: string, place: Place) =>
  useQuery({
    queryKey: ['import', id, place.page, place.sourcePage, place.pendingOnly],
    queryFn: () => fetchImport(id, place),
    placeholderData: keepPreviousData,
    refetchInterval: READ_AGAIN_MS,
  })

/** An entry as it is now, out of the pages that are in sight: it has no call of its own. */
export async function fetchEntry(batchId: string, id: string): Promise<ImportEntry | undefined> {
  const shown = { queryKey: ['import', batchId], type: 'active' } as const
  await queryClient.refetchQueries(shown, { throwOnError: true })
  const batches = queryClient.getQueriesData<ImportBatch>(shown)
  return batches.flatMap(([, batch]) => batch?.entries ?? []).find((entry) => entry.id === id)
}

/** Reads the source once more, for looking only; gives the source to look at. */
export const usePreviewImport = (id: string, ownError: (error: unknown) => void) =>
  useApiMutation(() => post<{ id: string }>(path`/imports/${id}/preview`), { ownError })

export const useRetryImport = (id: string, ownError: (error: unknown) => void) =>
  useApiMutation(() => post(path`/imports/${id}/retry`), { ownError, invalidate: [['import', id]] })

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

async function waitsForReview(batchId: string, entryId: string): Promise<boolean> {
  for (let page = 1; ; page++) {
    const { entries, totalPages } = await fetchImport(batchId, { page, sourcePage: null, pendingOnly: true })
    if (entries.some(({ id }) => id === entryId)) return true
    if (page >= totalPages) return false
  }
}

/** An approval may have arrived though its answer was lost: then its draft is done as well. */
async function closeArrivedReviews(batchId: string, account: AccountContext) {
  for (const row of await openReviewDrafts(account)) {
    const review = decodeDraft(row, account) as unknown as Review
    if (review.batchId !== batchId || !review.unanswered) continue
    if (!(await waitsForReview(batchId, review.entryId)))
      await completeReviewDraft(row.id, review.entryId, account)
  }
}

/** Looks whenever the source has changed; a failure is made good by the next look. */
export function useArrivedReviews(batchId: string, batch: ImportBatch | undefined) {
  const pending = batch?.pending
  useEffect(() => {
    if (pending !== undefined) closeArrivedReviews(batchId, captureAccountContext()).catch(() => {})
  }, [batchId, pending])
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
