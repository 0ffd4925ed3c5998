import { create } from './create'
import { queryClient } from './queryClient'

const useConnection = create<{ lost: boolean }>(() => ({ lost: false }))

/** Whether the latest request found no way to the server. */
export const useOffline = (): boolean => useConnection((state) => state.lost)

/**
 * A phone's own client waits for ever on a dead connection, and one hanging write would hold up all others.
 * When the time is over, the signal breaks the connection off.
 */
export async function withinTime<T>(limitMs: number, step: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), limitMs)
  try {
    return await step(limit.signal)
  } finally {
    clearTimeout(timer)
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
