import { TAPPED_TWICE } from '@/device/dialog'

let takenAt = -TAPPED_TWICE

/**
 * Takes a row or a photo out of what somebody writes. The second of two quick taps does nothing: it would hit the next
 * one, which has come to that place.
 */
export function takeAway(remove: () => void) {
  const now = performance.now()
  if (now - takenAt < TAPPED_TWICE) return
  takenAt = now
  remove()
}
