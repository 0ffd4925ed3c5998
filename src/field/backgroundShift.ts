import { isForeground } from '@/device/appState'
import {
  isFollowing,
  mayLocateInBackground,
  type Positions,
  startFollowing,
  stopFollowing,
} from '@/device/backgroundLocation'
import { defineBackgroundTask, type TaskDelivery } from '@/device/backgroundTask'
import { randomUUID } from '@/device/crypto'
import { stepsInOrder } from '@/device/inOrder'
import { SHIFT_LOCATION_INTERVAL_MS } from '@/domain'
import { isRefusal } from '@/session/client'
import { inTime } from '@/session/inTime'
import { authStore, registerSessionReset, useSession } from '@/session/store'
import { knownAccuracy } from './position'
import {
  flushShiftPings,
  queueBoundShiftPing,
  type RunningBinding,
  setTrackingBinding,
  trackingBinding,
} from './shiftOutbox'
import { isTracked } from './shiftState'
import { askShiftStatus } from './shiftStatus'

/*
 * Loaded by the app's entry file: the system may start the app only to hand over positions, with no screen open.
 */

export const SHIFT_LOCATION_TASK = 'quorvane.active-shift.location.v1'

const UPDATES = {
  everyMs: SHIFT_LOCATION_INTERVAL_MS,
  notice: {
    title: 'Quorvane · Active shift',
    text: 'Location is recorded during your active shift. Pause or punch out to stop.',
    color: '#4F46E5',
  },
}

/** The system gives a task a quarter of a minute, with the start of the app, and the position must be stored by then. */
const PATIENCE_MS = 8_000
/** How old a position the phone may begin with. */
const OLDEST_START_MS = SHIFT_LOCATION_INTERVAL_MS + 60_000

/** Why and since when a shift is paused. */
export interface ShiftPause {
  reason?: string | null
  at?: string | null
}

const currentUserId = () => authStore.get()?.user.id

defineBackgroundTask<Positions>(SHIFT_LOCATION_TASK, recordPositions)

/** After a restart the phone goes on by itself, but rarely and without its notice, until the open app asks again. */
let isRenewed = false

/** Everything that switches tracking on or off, one after another in the order of the calls. */
const inOrder = stepsInOrder()

registerSessionReset(() => {
  // At a start the account has not changed, its session was only read: its running shift goes on.
  const ownerId = useSession.getState().ready ? undefined : currentUserId()
  return inOrder(async () => {
    if (!ownerId || (await trackingBinding())?.ownerId !== ownerId) await endTracking()
  })
})

export async function stopNativeTracking(): Promise<void> {
  if (await isFollowing(SHIFT_LOCATION_TASK)) await stopFollowing(SHIFT_LOCATION_TASK)
}

async function endTracking() {
  await stopNativeTracking()
  await setTrackingBinding(null)
}

/** Switches tracking on, off for a pause, or, without a shift, off for good. It counts for who is signed in now. */
export function configureBackgroundShift(
  shiftId: string | null | undefined,
  track = true,
  pause: ShiftPause = {},
): Promise<void> {
  const ownerId = currentUserId()
  return inOrder(async () => {
    if (!ownerId || currentUserId() !== ownerId || !shiftId) return endTracking()
    if (!track) {
      await stopNativeTracking()
      return setTrackingBinding({
        ownerId,
        shiftId,
        enabled: false,
        pauseReason: pause.reason || 'MANUAL',
        pausedAt: pause.at ?? new Date().toISOString(),
      })
    }
    const before = await trackingBinding()
    const running = before?.enabled ? before : undefined
    const isSame = running?.ownerId === ownerId && running.shiftId === shiftId
    await setTrackingBinding({
      ...(isSame ? running : { ownerId, shiftId, enabled: true, since: Date.now() }),
      intervalMs: SHIFT_LOCATION_INTERVAL_MS,
    })
    if (!(await mayLocateInBackground())) {
      await stopNativeTracking()
      throw new Error('Background location permission is required during an active shift.')
    }
    // Updates that an older version of the app began would keep their old interval.
    if (running?.intervalMs !== SHIFT_LOCATION_INTERVAL_MS) await stopNativeTracking()
    const isDue = !isRenewed && isForeground()
    if (isDue || !(await isFollowing(SHIFT_LOCATION_TASK))) {
      await startFollowing(SHIFT_LOCATION_TASK, UPDATES)
      isRenewed = true
    }
  })
}

/**
 * After a punch-out or a break without an answer nobody knows whether the shift goes on. Held, the recording takes
 * nothing new until the server has said so.
 */
export const holdRecording = (isHeld: boolean): Promise<void> =>
  inOrder(async () => {
    const binding = await trackingBinding()
    if (binding?.enabled && Boolean(binding.isHeld) !== isHeld)
      await setTrackingBinding({ ...binding, isHeld: isHeld || undefined })
  })

let tellApp = () => {}
/** The callback runs when the server has ended or paused the shift that was recorded here. */
export function onShiftTurned(callback: () => void): void {
  tellApp = callback
}

/**
 * Whether the server has the shift running; undefined while it can't be asked. Another phone or a lost answer may
 * have ended or paused it: then the recording ends here.
 */
async function isStillRunning(shiftId: string): Promise<boolean | undefined> {
  // A new access token, which this often takes, has a longer limit of its own.
  const shift = await inTime(askShiftStatus(PATIENCE_MS), PATIENCE_MS, '').then(
    ({ activeShift }) => (activeShift?.id === shiftId ? activeShift : null),
    // Whoever has left the firm has no shift there.
    (error) => (isRefusal(error, 403) ? null : undefined),
  )
  if (shift === undefined) return undefined
  if (shift && isTracked(shift)) {
    await holdRecording(false)
    return true
  }
  await configureBackgroundShift(shift?.id, false, { reason: shift?.pauseReason, at: shift?.pausedAt })
  tellApp()
  return false
}

/**
 * The phone may begin with a position from before the shift, or from the break. One that is older still, or comes
 * later on, means a wrong clock, which must not silence a shift.
 */
const isFromBefore = (timestamp: number, since: number) =>
  timestamp < since && Math.min(since - timestamp, Math.abs(Date.now() - since)) < OLDEST_START_MS

async function recordPositions({ data, error }: TaskDelivery<Positions>): Promise<void> {
  if (!useSession.getState().ready) await authStore.load()
  const userId = currentUserId()
  const binding = await trackingBinding()
  if (!userId || binding?.ownerId !== userId || !binding.enabled) return stopNativeTracking()
  if (error) return
  if ((await isStillRunning(binding.shiftId)) ?? !binding.isHeld) await keepPositions(binding, data)
  await flushShiftPings()
}

async function keepPositions(binding: RunningBinding, { locations }: Positions): Promise<void> {
  const { ownerId: userId, since = 0 } = binding
  let last = binding.lastCapturedAt
  for (const { timestamp, coords } of locations) {
    if (currentUserId() !== userId) break
    if (!Number.isFinite(timestamp) || isFromBefore(timestamp, since)) continue
    if (last !== undefined && timestamp - last < SHIFT_LOCATION_INTERVAL_MS) continue
    const now = await trackingBinding()
    if (!now?.enabled || now.ownerId !== userId || now.shiftId !== binding.shiftId) break
    await queueBoundShiftPing(now, {
      eventId: randomUUID(),
      shiftId: binding.shiftId,
      latitude: coords.latitude,
      longitude: coords.longitude,
      accuracy: knownAccuracy(coords),
      capturedAt: new Date(timestamp).toISOString(),
      source: 'NATIVE_BACKGROUND',
    })
    last = timestamp
  }
}
