import { askToLocateInBackground, mayLocateInBackground } from '@/device/backgroundLocation'
import { create } from '@/device/create'
import { isLocationOn, mayLocate } from '@/device/location'
import {
  type AgentShift,
  type DeviceLocation,
  GPS_SIGNAL_LOST,
  type PunchInRequest,
  path,
  type ShiftLocation,
} from '@/domain'
import { alert, tr } from '@/i18n/runtime'
import { ApiError, api, errorMessage, QUICK_CALL_MS } from '@/session/client'
import { authStore, captureAccountContext, registerSessionReset } from '@/session/store'
import { registerUnfinished } from '@/session/unfinished'
import { configureBackgroundShift, holdRecording, onShiftTurned } from './backgroundShift'
import { PeriodicLocationTrackerEngine } from './locationTracker'
import { addressOf, currentPosition, knownAccuracy } from './position'
import { trackingBinding } from './shiftOutbox'
import { readSnapshot, safeSecureStoreDelete, saveSnapshot } from './shiftSnapshot'
import { computeActiveElapsedSeconds, isTracked, type PauseReply, type TimeTrackingState } from './shiftState'
import { askShiftStatus, serverNow } from './shiftStatus'

const OFF_DUTY = {
  activeShift: null,
  isPunchedIn: false,
  isPaused: false,
  pauseReason: null,
  elapsedSeconds: 0,
}
const IDLE = { isLoading: false, error: null }

/** Belongs to who was signed in when the button was pressed, however long the phone looked for its position. */
type Send = <T>(action: 'punch-in' | 'punch-out' | 'pause' | 'resume', body: object) => Promise<T>

function sender(): Send {
  const ownerContext = captureAccountContext()
  return (action, body) => api(path`/time-logging/${action}`, { body, ownerContext, limitMs: QUICK_CALL_MS })
}

const currentUserId = () => authStore.get()?.user.id
const now = () => new Date().toISOString()

const workedSeconds = (shift: AgentShift | null) => computeActiveElapsedSeconds(shift, serverNow())

const askForBackground = () =>
  new Promise<boolean>((answer) =>
    alert(
      'Active shift location',
      'During an active shift, Quorvane records your location about every 10 minutes, including when the app is in the background. Your firm admin can view it. Manual pause, punch-out and logout stop tracking. Allow background location in Settings to continue.',
      [
        { text: 'Cancel', style: 'cancel', onPress: () => answer(false) },
        { text: 'Continue', onPress: () => answer(true) },
      ],
      { cancelable: false },
    ),
  )

async function positionForPunchIn(): Promise<DeviceLocation> {
  if (!(await isLocationOn())) {
    throw new Error(tr('Location services are disabled. Please turn on GPS in device settings to punch in.'))
  }
  if (!(await mayLocate())) {
    throw new Error(
      tr('Location permission is required to punch in. Please grant location access in settings.'),
    )
  }
  const allowed =
    (await mayLocateInBackground()) || ((await askForBackground()) && (await askToLocateInBackground()))
  if (!allowed) throw new Error('Background location permission is required during an active shift.')
  try {
    return await currentPosition()
  } catch {
    throw new Error(tr('Unable to acquire GPS coordinates. Please ensure you have a clear location signal.'))
  }
}

/** The position that goes along with a punch-out or a resume, where the phone has one. */
async function positionIfAny(): Promise<Partial<DeviceLocation>> {
  try {
    if (!(await isLocationOn())) return {}
    const place = await currentPosition()
    return { latitude: place.latitude, longitude: place.longitude, accuracy: knownAccuracy(place) }
  } catch {
    return {}
  }
}

/** The signed-in person's shift as far as the phone knows it. The server decides. */
export const useTimeTrackingStore = create<TimeTrackingState>((set, get) => {
  // A status asked for before an action would undo what the action has changed meanwhile.
  let changes = 0
  const setShift = (state: Partial<TimeTrackingState>) => {
    changes += 1
    set({ ...state, lastSyncAt: now() })
  }

  /** What the server has made of a pause or its end. A shift that was over before the answer came stays over. */
  function turn(shiftId: string, next: AgentShift | undefined, change: Partial<AgentShift>): boolean {
    const { activeShift } = get()
    if (activeShift?.id !== shiftId) {
      set({ isLoading: false })
      return false
    }
    setShift({
      isLoading: false,
      isPaused: change.status === 'PAUSED',
      pauseReason: change.pauseReason ?? null,
      activeShift: next ?? { ...activeShift, ...change },
    })
    return true
  }

  /** What punching in and out have in common: their failure is shown, and thrown. */
  async function punch<T>(work: (send: Send) => Promise<T>): Promise<T> {
    set({ isLoading: true, error: null })
    try {
      return await work(sender())
    } catch (error) {
      set({ isLoading: false, error: errorMessage(error) })
      throw error
    }
  }

  /** The same for a pause and its end, whose failure is only told. */
  async function switchPause(work: (shiftId: string, send: Send) => Promise<void>) {
    const shiftId = get().activeShift?.id
    if (!shiftId) return { success: false as const, error: 'No active shift' }
    set({ isLoading: true, error: null })
    try {
      await work(shiftId, sender())
      return { success: true as const }
    } catch (failure) {
      const error = errorMessage(failure)
      set({ isLoading: false, error })
      return { success: false as const, error }
    }
  }

  /**
   * The answer to a call. Where it was lost or is a refusal, the shift may have turned all the same: then nothing is
   * returned, and the store has it from the server. A call that ends the recording holds it until that is known, also
   * where the app is closed meanwhile.
   */
  async function settled<T>(call: Promise<T>, hasTurned: () => boolean, isEnd = false) {
    const held = isEnd && holdRecording(true).catch(() => {})
    try {
      return await call
    } catch (error) {
      if (!(error instanceof ApiError)) throw error
      await held
      await get().syncStatus()
      if (!hasTurned()) throw error
      set(IDLE)
    }
  }

  return {
    ...OFF_DUTY,
    ...IDLE,
    lastRecordedLocation: null,

    tickElapsed() {
      const { isPunchedIn, isPaused, activeShift } = get()
      if (isPunchedIn && activeShift && !isPaused) set({ elapsedSeconds: workedSeconds(activeShift) })
    },

    async loadPersistedState() {
      const known = get()
      if (known.isPunchedIn) {
        // Newer than the copy. New rights have ended the recording, which goes on without waiting for the server.
        if (known.activeShift && isTracked(known.activeShift))
          periodicLocationTracker.start(known.activeShift.id)
        return known.syncStatus()
      }
      const userId = currentUserId()
      const seen = changes
      try {
        const snapshot = await readSnapshot()
        if (currentUserId() !== userId || !snapshot) return
        if (!userId || snapshot.userId !== userId) return await safeSecureStoreDelete()
        const binding = await trackingBinding()
        if (currentUserId() !== userId || seen !== changes) return

        const { userId: _, ...state } = snapshot
        const { activeShift } = snapshot
        if (
          activeShift &&
          binding?.ownerId === userId &&
          binding.shiftId === activeShift.id &&
          !binding.enabled
        ) {
          // Paused after the snapshot was written.
          const pauseReason = binding.pauseReason || 'MANUAL'
          const pausedAt = binding.pausedAt || activeShift.pausedAt
          state.isPaused = true
          state.pauseReason = pauseReason
          state.activeShift = { ...activeShift, status: 'PAUSED', pauseReason, pausedAt }
        }
        set({ ...state, elapsedSeconds: workedSeconds(state.activeShift) })
        if (state.isPunchedIn && state.activeShift && isTracked(state.activeShift))
          periodicLocationTracker.start(state.activeShift.id)
        await get().syncStatus()
      } catch {
        await safeSecureStoreDelete()
      }
    },

    async clearLocalShift() {
      changes += 1
      periodicLocationTracker.stop()
      set({ ...OFF_DUTY, ...IDLE, lastRecordedLocation: null })
      await safeSecureStoreDelete()
    },

    punchIn: () =>
      punch(async (send) => {
        const place = await positionForPunchIn()
        const body: PunchInRequest = {
          latitude: place.latitude,
          longitude: place.longitude,
          accuracy: knownAccuracy(place) ?? null,
          address: await addressOf(place),
        }
        const reply = await settled(send<{ shift: AgentShift }>('punch-in', body), () => get().isPunchedIn)
        const shift = reply?.shift ?? get().activeShift!
        const lastRecordedLocation: ShiftLocation = shift.locations?.[0] ?? {
          ...body,
          id: `loc_${Date.now()}`,
          shiftId: shift.id,
          userId: shift.userId,
          source: 'MOBILE',
          capturedAt: now(),
        }
        const state = { ...OFF_DUTY, activeShift: shift, isPunchedIn: true, lastRecordedLocation }
        setShift({ ...state, ...IDLE })
        const userId = currentUserId()
        const { elapsedSeconds: _, ...kept } = state
        if (userId) await saveSnapshot({ userId, ...kept, lastSyncAt: now() })
        periodicLocationTracker.start(shift.id)
        await get().syncStatus()
        return { success: true, shift }
      }),

    punchOut: () =>
      punch(async (send) => {
        const { activeShift } = get()
        if (!activeShift) throw new Error(tr('No active shift found to punch out'))
        const shiftId = activeShift.id
        const place = await positionIfAny()
        const address = place.latitude === undefined ? undefined : await addressOf(place as DeviceLocation)
        const body = { shiftId, ...place, address: address ?? undefined }
        const reply = await settled(
          send<{ totalMinutes: number }>('punch-out', body),
          () => get().activeShift?.id !== shiftId,
          true,
        )
        const totalMinutes = reply?.totalMinutes ?? Math.floor(workedSeconds(activeShift) / 60)
        periodicLocationTracker.stop()
        setShift({ ...OFF_DUTY, ...IDLE, lastRecordedLocation: null })
        await safeSecureStoreDelete()
        await get().syncStatus()
        return { success: true, totalMinutes }
      }),

    pauseShift: (reason = 'MANUAL') =>
      switchPause(async (shiftId, send) => {
        const reply = await settled(
          send<PauseReply>('pause', { shiftId, reason }),
          () => get().isPaused,
          reason !== GPS_SIGNAL_LOST,
        )
        if (!reply) return
        const { pauseReason, pausedAt, shift } = reply
        const isPaused = turn(shiftId, shift, { status: 'PAUSED', pauseReason, pausedAt })
        // The reason that the server returns counts, not the one that was sent.
        if (!isPaused || pauseReason === GPS_SIGNAL_LOST) return
        const pause = { shiftId, reason: pauseReason, at: pausedAt }
        periodicLocationTracker.stop(pause)
        await configureBackgroundShift(shiftId, false, pause)
      }),

    resumeShift: () =>
      switchPause(async (shiftId, send) => {
        const body = { shiftId, ...(await positionIfAny()) }
        const reply = await settled(
          send<{ shift?: AgentShift }>('resume', body),
          () => get().isPunchedIn && !get().isPaused,
        )
        if (reply && turn(shiftId, reply.shift, { status: 'ACTIVE', pauseReason: null, pausedAt: null }))
          periodicLocationTracker.start(shiftId)
      }),

    async syncStatus() {
      const userId = currentUserId()
      const seen = changes
      try {
        const reply = await askShiftStatus()
        if (currentUserId() !== userId || seen !== changes) return
        const { activeShift, todaySummary } = reply
        const lastSyncAt = now()
        if (!activeShift) {
          const wasPunchedIn = get().isPunchedIn
          periodicLocationTracker.stop()
          set({ ...OFF_DUTY, todaySummary, lastSyncAt })
          if (wasPunchedIn) await safeSecureStoreDelete()
          return
        }
        const isPaused = activeShift.status === 'PAUSED'
        const state = {
          activeShift,
          isPunchedIn: true,
          isPaused,
          pauseReason: isPaused ? activeShift.pauseReason || 'MANUAL' : null,
          lastRecordedLocation: reply.lastKnownLocation ?? null,
          lastSyncAt,
        }
        set({ ...state, todaySummary, elapsedSeconds: workedSeconds(activeShift) })
        if (isTracked(activeShift)) periodicLocationTracker.start(activeShift.id)
        else {
          periodicLocationTracker.stop({
            shiftId: activeShift.id,
            reason: state.pauseReason,
            at: activeShift.pausedAt ?? now(),
          })
        }
        if (userId) await saveSnapshot({ userId, ...state })
        await holdRecording(false)
      } catch {
        // What is shown stays; the next sync comes within half a minute.
      }
    },
  }
})

export const periodicLocationTracker = new PeriodicLocationTrackerEngine(useTimeTrackingStore)

onShiftTurned(() => void useTimeTrackingStore.getState().syncStatus())

registerUnfinished(() => {
  const { isPunchedIn, punchOut } = useTimeTrackingStore.getState()
  if (!isPunchedIn) return
  return {
    text: 'Your shift is not over. It goes on after you log out, until you punch out.',
    finish: punchOut,
    finishText: 'Punch out and log out',
  }
})

registerSessionReset(() => {
  // The background has ended with the account, also when only its rights have changed.
  periodicLocationTracker.halt()
  const { activeShift } = useTimeTrackingStore.getState()
  // Nobody sees the day of who was signed in before.
  if (activeShift?.userId !== currentUserId())
    useTimeTrackingStore.setState({
      ...OFF_DUTY,
      ...IDLE,
      lastRecordedLocation: null,
      todaySummary: undefined,
    })
})
