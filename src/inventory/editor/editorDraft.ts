import { type Draft, type DraftForm, type DraftSource, recordOrDraft, wasSent } from '@/drafts/draftForm'
import { byPhoneClock, isRetryable, noConnection } from '@/session/client'
import { inTime } from '@/session/inTime'
import type { AccountContext, SessionUser } from '@/session/store'
import { draftPlace, type EditorJob, type EditorValues, freshValues, openedValues } from './editorJob'
import { fetchEditable } from './queries'
import { submissionOf } from './submission'

/**
 * An agent may see another's home for some hours. What a draft holds of it is shown only while the server still shows
 * it, and without a connection until they are over.
 */
async function checkAccess(job: EditorJob, draft: Draft<EditorValues> | undefined, account: AccountContext) {
  const until = draft?.baseline?.detailAccessExpiresAt
  if (!until) return
  await inTime(fetchEditable(job, account), 10_000, noConnection()).catch((error) => {
    if (!isRetryable(error) || Date.parse(byPhoneClock(until)) <= Date.now()) throw error
  })
}

/** Where the editor's draft is kept, and what it begins with. */
export const editorSource = (job: EditorJob, user: SessionUser | null): DraftSource<EditorValues> => ({
  ...draftPlace(job),
  draftId: job.draft,
  async open(draft: Draft<EditorValues> | undefined, account: AccountContext) {
    await checkAccess(job, draft, account)
    const opened = job.id
      ? await recordOrDraft(draft, () => fetchEditable(job, account))
      : (draft ?? { values: freshValues(job, user) })
    const saved: EditorValues = Object.assign({}, ...(draft?.sent ?? []).map(({ changes }) => changes))
    const isProposed = job.ownerMode && !draft && opened.values.pendingChanges
    return {
      ...opened,
      values: openedValues(job, opened.values, saved),
      status: isProposed ? 'Editing the changes you sent for review' : undefined,
    }
  },
})

/** True when the server has it, false when it will be sent later; a refusal is thrown and leaves the form open. */
export async function saveEditor(job: EditorJob, form: DraftForm<EditorValues>): Promise<boolean> {
  const content = submissionOf(job, {
    values: form.read(),
    states: form.states(),
    draftId: form.draftId(),
  })
  return wasSent(
    await form.send(content),
    job.ownerMode
      ? 'Save failed. Your draft is saved on this device.'
      : 'Save failed. Your changes remain in Saved drafts.',
  )
}
