import { stepsInOrder } from '@/device/inOrder'
import type { SqlConnection } from '@/device/sqlite'
import type { LocalMutation, LocalMutationState } from './store'

export type Outcome = Pick<
  LocalMutation,
  'id' | 'server_id' | 'error' | 'attempts' | 'next_at' | 'updated_at'
> & {
  state: Exclude<LocalMutationState, 'DRAFT' | 'SYNCING'>
}

const SHARED_WRITE_MS = 100

/**
 * Records what became of sent rows. A durable write costs more than a very fast request, so outcomes that come
 * within a moment of each other share one. Should the app end in that moment, those rows are sent again and the
 * server knows them by their ids.
 */
export function outcomeLog(database: SqlConnection, owner: [string, string]) {
  let waiting: Outcome[] = []
  let lastWrite = Number.NEGATIVE_INFINITY
  let timer: ReturnType<typeof setTimeout> | undefined
  const inOrder = stepsInOrder()

  async function writeWaiting() {
    const outcomes = waiting
    if (!outcomes.length) return
    waiting = []
    try {
      await write(database, owner, JSON.stringify(outcomes))
      lastWrite = performance.now()
    } catch (error) {
      waiting = [...outcomes, ...waiting]
      throw error
    }
  }

  /** Settles when everything recorded so far is in the database; what failed to be written is tried again. */
  function flush(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    return inOrder(writeWaiting)
  }

  return {
    flush,
    /** Throws when the database takes no more: then nothing further may be sent. */
    async record(outcome: Outcome): Promise<void> {
      waiting.push(outcome)
      // Not left to the timer alone, which stands still while the app is in the background.
      if (performance.now() - lastWrite >= SHARED_WRITE_MS) await flush()
      else timer ??= setTimeout(() => flush().catch(() => {}), SHARED_WRITE_MS)
    },
  }
}

/** The plus signs make the database find each row by its id, not walk all rows in hand for each outcome. */
const write = (database: SqlConnection, owner: [string, string], outcomes: string) =>
  database.runAsync(
    `UPDATE local_mutations SET
       state = outcome.value ->> 'state',
       server_id = COALESCE(outcome.value ->> 'server_id', server_id),
       error = outcome.value ->> 'error',
       attempts = outcome.value ->> 'attempts',
       next_at = outcome.value ->> 'next_at',
       updated_at = outcome.value ->> 'updated_at'
     FROM json_each(?) AS outcome
     WHERE local_mutations.id = outcome.value ->> 'id' AND +owner_id = ? AND +owner_scope = ? AND +state = 'SYNCING'`,
    [outcomes, ...owner],
  )
