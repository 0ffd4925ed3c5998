import { create } from './create'
import { queryClient } from './queryClient'
import { registerSessionReset } from './store'

const useConnection = create<{ lost: boolean }>(() => ({ lost: false }))

/** Whether the latest request found no way to the server. */
export const useOffline = (): boolean => useConnection((state) => state.lost)

/**
 * A phone's own client waits for ever on a dead connection, and one hanging write would hold up all others.
 * The signal breaks the connection off when the time is over; for work of one account also when it has gone.
 */
export async function withinTime<T>(
  limitMs: number,
  step: (signal: AbortSignal) => Promise<T>,
  endsWith?: 'account',
): Promise<T> {
  const limit = new AbortController()
  const end = () => limit.abort()
  const timer = setTimeout(end, limitMs)
  const forget = endsWith && registerSessionReset(end)
  try {
    return await step(limit.signal)
  } finally {
    clearTimeout(timer)
    forget?.()
  }
}

/** Told by every request. Once there is a way again, what failed to load meanwhile is fetched anew. */
export function noteConnection(found: boolean): void {
  const { lost } = useConnection.getState()
  if (lost === !found) return
  useConnection.setState({ lost: !found })
  if (found)
    void queryClient.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' })
}

/** The callback runs whenever there is a way to the server again; the returned function takes it back. */
export const onConnectionBack = (callback: () => void): (() => void) =>
  useConnection.subscribe((now, before) => {
    if (before.lost && !now.lost) callback()
  })
