import { keepPreviousData, type QueryKey, useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { path } from '@/domain'
import { completeReviewDraft, decodeDraft, openReviewDrafts } from '@/drafts/store'
import { api, post, qs } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { type AccountContext, captureAccountContext } from '@/session/store'
import { toast, useApiMutation } from '@/ui'
import type { ImportBatch, ImportEntry } from './records'
import { isBeingRead, type Review, type ReviewDestination } from './reviewRules'

/** While the server reads the source; afterwards only colleagues change it. */
const READ_AGAIN_MS = 5000
const CHECK_AGAIN_MS = 10_000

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
    // Whoever opens the page sees at once what colleagues have reviewed.
    staleTime: 0,
    refetchInterval: ({ state }) => (state.data && !isBeingRead(state.data) ? CHECK_AGAIN_MS : READ_AGAIN_MS),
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

/** Which of the entries are reviewed by now; none while the source is changing, as the next look comes then. */
async function reviewedOf(batchId: string, pending: number, entryIds: string[]): Promise<string[]> {
  let left = entryIds
  for (let page = 1; left.length; page++) {
    const batch = await fetchImport(batchId, { page, sourcePage: null, pendingOnly: true })
    // An entry that moved to the page before would seem to be gone.
    if (isBeingRead(batch) || batch.pending !== pending) return []
    left = left.filter((entryId) => !batch.entries.some(({ id }) => id === entryId))
    if (page >= batch.totalPages) break
  }
  return left
}

/** A colleague may have reviewed what was begun here, or the answer to an own approval was lost. */
async function closeReviewed(batchId: string, pending: number, account: AccountContext) {
  const rows = (await openReviewDrafts(account)).filter(
    (row) => (decodeDraft(row, account) as unknown as Review).batchId === batchId,
  )
  const reviewed = await reviewedOf(
    batchId,
    pending,
    rows.map((row) => row.draft_key),
  )
  for (const row of rows.filter(({ draft_key }) => reviewed.includes(draft_key))) {
    await completeReviewDraft(row.id, row.draft_key, account)
    toast.info('Source reviewed')
  }
}

/** Looks whenever the source has changed; a failure is made good by the next look. */
export function useReviewedDrafts(batchId: string, batch: ImportBatch | undefined) {
  const pending = batch?.pending
  const isRead = !!batch && !isBeingRead(batch)
  useEffect(() => {
    if (isRead && pending !== undefined)
      closeReviewed(batchId, pending, captureAccountContext()).catch(() => {})
  }, [batchId, isRead, pending])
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
