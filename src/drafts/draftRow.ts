/*
 * The row of the local queue (store.ts) behind a form of draftForm.ts: which one the form continues, and whether it may
 * still store into it. If another form has opened the same row since, only that form stores its values, and receives
 * late results of the first one, such as a finished upload.
 */
import { randomUUID } from '@/device/crypto'
import { createSerialQueue } from '@/device/serialQueue'
import type { AccountContext } from '@/session/store'
import {
  decodeForm,
  editableDraft,
  getLocalDraft,
  type LocalMutation,
  type LocalMutationKind,
  unsentRows,
} from './store'

/** Where the draft of a form is stored. */
export interface DraftLocation {
  kind: LocalMutationKind
  draftKey: string
  /** The row to reopen; without it the newest that can still be edited. */
  draftId?: string
  /** The error message if that row can't be edited. */
  notEditable?: string
}

/** The drafts that the user has chosen not to continue. */
export interface SkippedDrafts {
  /** The row that was discarded; `draftId` may still name it. */
  rowId?: string
  /** Drafts of unknown ownership. */
  legacy?: boolean
}

/** Shared by all forms, so that a reopened draft is read only after the previous screen's last keystroke is stored. */
export const inOrder = createSerialQueue()

/** A draft, or a row that the server refused. All others are queued or sent. */
export const isEditable = ({ state }: LocalMutation) => state === 'DRAFT' || state === 'FAILED'

/** Finds the row to continue. For a server record this may also be a save that is still queued. */
export async function findRow(location: DraftLocation, account: AccountContext, skipped: SkippedDrafts) {
  const { kind, draftKey, draftId, notEditable } = location
  const isNamed = draftId && draftId !== skipped.rowId
  const row = isNamed
    ? await getLocalDraft(draftId, account)
    : await editableDraft(kind, draftKey, account, skipped.legacy)
  if (isNamed && !(row?.kind === kind && row.draft_key === draftKey && isEditable(row)))
    throw new Error(notEditable ?? 'This draft cannot be edited in its current state. Its data is preserved.')
  // Only edits of a server record have a baseline. The newest one includes the changes of all others.
  const rows = await unsentRows(kind, draftKey, account)
  return rows.findLast((unsent) => decodeForm(unsent, account).baseline) ?? row
}

type LateChanges<T> = (values: T) => Partial<T>

interface RowOwner {
  /** Applies a late result of another form if this form still has the row or record `key` open. */
  // biome-ignore lint/suspicious/noExplicitAny: both are forms of the same record
  applyLate(changes: LateChanges<any>, key: string): boolean
}

/**
 * The form that was opened last for each row, and for each record. A closed form may still finish an upload. The result
 * goes to the form that was opened since: storing the closed form's values would overwrite newer ones.
 */
const owners = new Map<string, RowOwner>()

/**
 * Creates the row of one form. `recordKey` identifies the record while it has no row. `applyLate` changes the form's
 * values, or returns false if it can't.
 */
export function makeDraftRow<T extends object>(
  recordKey: () => string,
  applyLate: (changes: LateChanges<T>) => boolean,
) {
  /** The row to store into. */
  let id: string = randomUUID()
  /** The row that the form's values are in: the same, or a queued save that they were copied from, or none yet. */
  let originId: string | undefined
  const isStored = () => originId === id

  const self: RowOwner = {
    applyLate: (changes, key) => (key === id || key === recordKey()) && applyLate(changes),
  }

  return {
    id: () => id,
    /** Whether the row has the form's values. False for initial values and for a copy of a queued save. */
    isStored,
    /** Whether this form was opened last for the row. Only then may it store into it. */
    isOwned: () => owners.get(id) === self,

    /** Continues `found`, or a copy of it in a new row if it can't be edited any more. */
    continueFrom(found: LocalMutation | null | undefined, { draftId }: DraftLocation) {
      id = found && isEditable(found) ? found.id : randomUUID()
      originId = found?.id
      owners.set(id, self)
      // A form with a `draftId` edits one of several drafts, and must not get the late results of another one.
      if (!draftId) owners.set(recordKey(), self)
    },

    /** Whether the row that `findRow` finds now is still the one that the form shows, and can be changed. */
    isCurrent(found: LocalMutation | null) {
      // "Retry" in "Saved drafts" queues a refused row. From then on this form can't store into it.
      const isQueued = found?.id === id && !isEditable(found)
      return found?.id === originId && !isQueued
    },

    /** Runs `save` after all earlier steps, unless another form has opened the row by then. */
    write(save: (id: string) => Promise<unknown>): Promise<unknown> {
      if (!owners.has(id)) throw new Error('This form is not open yet.')
      const rowId = id
      originId = id
      return inOrder(async () => {
        if (owners.get(rowId) === self) await save(rowId)
      })
    },

    /** Gives a late result to the form that has opened the row or record since. Returns false if there is none. */
    handOver(changes: LateChanges<T>): boolean {
      const key = isStored() ? id : recordKey()
      const owner = owners.get(key)
      return !!owner && owner !== self && owner.applyLate(changes, key)
    },
  }
}
