import { useEffect } from 'react'
import { hasDelegatedAccess } from '@/domain'
import { useAuth } from '@/session/auth'
import { errorMessage } from '@/session/client'
import { useMayOpen } from '@/session/mayOpen'
import { authStore, type SessionUser } from '@/session/store'
import { configureBackgroundShift } from './backgroundShift'
import { trackingBinding } from './shiftOutbox'
import { useTimeTrackingStore } from './timeTracking'

/** Whether shifts of this person are recorded by the phone. */
const tracksShifts = (user: SessionUser | null): boolean =>
  user?.role === 'BROKER_AGENT' ||
  user?.role === 'BROKER_ADMIN' ||
  (user?.role === 'SUB_BROKER_ADMIN' && hasDelegatedAccess(user, 'time_logging', 'create'))

const showError = (error: unknown) => useTimeTrackingStore.setState({ error: errorMessage(error) })

/** The shift of who is signed in, from this phone and then from the server; what anybody else left here ends. */
async function restoreShift(userId: string, tracks: boolean): Promise<void> {
  const { clearLocalShift, loadPersistedState, syncStatus } = useTimeTrackingStore.getState()
  const isStillThere = () => authStore.get()?.user.id === userId
  try {
    if (!tracks) return await clearLocalShift()
    const binding = await trackingBinding()
    if (!isStillThere()) return
    if (binding && binding.ownerId !== userId) await configureBackgroundShift(null)
    await loadPersistedState()
    if (isStillThere()) await syncStatus()
  } catch (error) {
    showError(error)
  }
}

/** Ties the recording of positions to who is signed in; from then on it follows their shift. */
export function useAgentLocationReporter(): void {
  const { user } = useAuth()
  const userId = user?.id
  const mayOpen = useMayOpen()
  // Nobody is followed who can't end it: the page for that may be taken away in the middle of a shift.
  const tracks = tracksShifts(user) && mayOpen('/time-logging')
  useEffect(() => {
    // Whoever signs out ends the recording by that.
    if (userId) void restoreShift(userId, tracks)
  }, [userId, tracks])
}
