import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { create } from '@/device/create'
import { TAPPED_TWICE, useDialogs } from '@/device/dialog'

/** The page in front, and the open modals, topmost last. */
export const useFront = create<{ page: string; modals: string[] }>(() => ({ page: '', modals: [] }))

/**
 * Lies over what moves at a press, for a moment after `of` has changed: the second of two quick taps was meant for what
 * stood there before.
 */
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
