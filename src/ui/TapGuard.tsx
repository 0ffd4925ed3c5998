import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { create } from '@/device/create'
import { TAPPED_TWICE, useDialogs } from '@/device/dialog'

/** The page in front, and the open modals, topmost last. */
export const useFront = create<{ page: string; modals: string[] }>(() => ({ page: '', modals: [] }))

/**
 * Lies over a page or a sheet for a moment after another page, sheet or dialog has come to the front, or has gone: the
 * second of two quick taps was meant for what stood there before.
 */
export function TapGuard() {
  const page = useFront((state) => state.page)
  const sheet = useFront((state) => state.modals.at(-1))
  const dialog = useDialogs((state) => state.open[0]?.id)
  const front = [page, sheet, dialog].join()
  const [seen, see] = useState('')
  useEffect(() => {
    const wait = setTimeout(see, TAPPED_TWICE, front)
    return () => clearTimeout(wait)
  }, [front])
  return front === seen ? null : <View collapsable={false} style={StyleSheet.absoluteFill} />
}
