import { useQuery } from '@tanstack/react-query'
import { path } from '@/domain'
import { api, del, post } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { useSession } from '@/session/store'

const savedIdsKey = ['saved-ids']
const savedKey = ['saved']

/** The ids of the homes that the signed-in user has saved. */
export function useSavedIds() {
  const signedIn = useSession((state) => state.session !== null)
  return useQuery({
    queryKey: savedIdsKey,
    queryFn: () => api<string[]>('/listings/saved/ids'),
    enabled: signedIn,
    staleTime: 60_000,
  })
}

/** Saves or unsaves at once on the screen; the server's refusal brings the true list back. */
export async function toggleSaved(id: string, wasSaved: boolean): Promise<void> {
  const before = queryClient.getQueryState<string[]>(savedIdsKey)
  queryClient.setQueryData<string[]>(savedIdsKey, (ids = []) =>
    wasSaved ? ids.filter((each) => each !== id) : [...ids, id],
  )
  const saved = path`/listings/${id}/save`
  try {
    await (wasSaved ? del(saved) : post(saved))
  } catch (error) {
    void queryClient.invalidateQueries({ queryKey: savedIdsKey })
    throw error
  }
  void queryClient.invalidateQueries({ queryKey: savedKey })
  // A list that was not there yet holds only this home now, and one on its way may lack it.
  if (!before?.data || before.fetchStatus === 'fetching')
    void queryClient.invalidateQueries({ queryKey: savedIdsKey })
}
