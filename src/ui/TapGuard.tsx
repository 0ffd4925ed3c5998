import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { create } from '@/device/create'
import { TAPPED_TWICE, useDialogs } from '@/device/dialog'

/*
 * The second of two quick taps is meant for what stood there before the first, and must hit nothing that came instead:
 * - another page, a sheet or a dialog, by itself: `TapGuard`;
 * - what the press has moved within the page: `takeAway` around what it does, or a `MoveGuard` over the place;
 * - what the server's answer moves later: `StillView`, which lists have by themselves.
 */

/** The page in front, and the open modals, topmost last. */
export const useFront = create<{ page: string; modals: string[] }>(() => ({ page: '', modals: [] }))

/** Lies over what moves at a press, for a moment after `of` has changed. */
export function MoveGuard({ of }: { of: string }) {
  const [seen, see] = useState('')
  useEffect(() => {
    const wait = setTimeout(see, TAPPED_TWICE, of)
    return () => clearTimeout(wait)
  }, [of])
  return of === seen ? null : <View collapsable={false} style={StyleSheet.absoluteFill} />
}

/** Lies over a page or a sheet after another page, sheet or dialog has come to the front, or has gone. */
export function TapGuard() {
  const page = useFront((state) => state.page)
  const sheet = useFront((state) => state.modals.at(-1))
  const dialog = useDialogs((state) => state.open[0]?.id)
  return <MoveGuard of={[page, sheet, dialog].join()} />
}

let takenAt = -TAPPED_TWICE

/** Runs what brings the next of its kind under the finger: a cross that takes its row away, a folder that opens. */
export function takeAway(remove: () => void) {
  const now = performance.now()
  if (now - takenAt < TAPPED_TWICE) return
  takenAt = now
  remove()
}
