import { create } from './create'
import { queryClient } from './queryClient'

const useConnection = create<{ lost: boolean }>(() => ({ lost: false }))

/** Whether the latest request found no way to the server. */
export const useOffline = (): boolean => useConnection((state) => state.lost)

/** Told by every request. Once there is a way again, what failed to load meanwhile is fetched anew. */
export function noteConnection(found: boolean): void {
  const { lost } = useConnection.getState()
  if (lost === !found) return
  useConnection.setState({ lost: !found })
  if (found)
    void queryClient.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' })
}
