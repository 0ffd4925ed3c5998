import type { AccountContext } from '@/session/store'
import { withChanges } from './layOver'
import { eachField, isRecord, isStill, same, without } from './sameRecord'
import { getLocalDraft, rulesOf, type Sent } from './store'

interface Based<T> {
  /** The record as it was opened. */
  baseline: T
  /** What was saved of it since. */
  sent: Sent[]
}

const withSaves = <T extends object>(baseline: T, sent: Sent[]): T =>
  sent.reduce((record, { changes }) => withChanges(record, changes), baseline)

/**
 * All that a record may say without anybody else: as it was opened, and as each save since may have made it. What an
 * owner had proposed before may be accepted by now.
 */
export function statesOf<T extends object>({ baseline, sent }: Based<T>): T[] {
  const { pendingChanges } = baseline as { pendingChanges?: { changes?: object } | null }
  const states = [baseline]
  if (pendingChanges?.changes) states.push(withChanges(baseline, pendingChanges.changes))
  return [...states, ...sent.map((_, at) => withSaves(baseline, sent.slice(0, at + 1)))]
}

/** What the server has confirmed was there from the start: whatever has become of it since, somebody else has done. */
export async function withoutConfirmed<T extends object, Draft extends Partial<Based<T>>>(
  draft: Draft,
  account: AccountContext,
): Promise<Draft> {
  const { baseline, sent = [] } = draft
  const rows = await Promise.all(sent.map(({ row }) => getLocalDraft(row, account)))
  // An owner's changes have only been proposed.
  const last = rows.findLastIndex((row) => row?.state === 'SYNCED' && !rulesOf(row.kind).byOwners)
  if (!baseline || last === -1) return draft
  return { ...draft, baseline: withSaves(baseline, sent.slice(0, last + 1)), sent: sent.slice(last + 1) }
}

/** The record as it would be `now` if nobody else had changed it. Of a list each entry counts by itself. */
export function seenOf<T>(states: readonly unknown[], now: T): T {
  const [opened, ...others] = states
  if (!others.length) return opened as T
  if (states.some((state) => same(state, now))) return now
  if (isRecord(now)) {
    const records = states.map((state) => (isRecord(state) ? state : {}))
    const valuesOf = (field: string) => records.map((record) => record[field])
    return eachField([records[0]!, now], (field) => seenOf(valuesOf(field), now[field])) as T
  }
  if (!Array.isArray(now)) return opened as T
  const lists = states.map((state) => (Array.isArray(state) ? state : []))
  // Somebody else has added what is in none of them, removed what was in each, and changed what is still recognised.
  const added = lists.reduce(without, now)
  const missing = lists.map((list) => without(list, now))
  const changed = added.flatMap((entry) => {
    const origins = missing
      .map((list) => list.filter((old) => isStill(old, entry)))
      .filter((found) => found.length === 1)
    return origins.length ? [seenOf(origins.flat(), entry)] : []
  })
  const isIn = (list: unknown[], entry: unknown) =>
    list.some((other) => same(entry, other) || isStill(entry, other))
  const removed = missing[0]!.filter(
    (entry) => missing.every((list) => isIn(list, entry)) && !isIn(added, entry),
  )
  return [...without(now, added), ...changed, ...removed] as T
}
