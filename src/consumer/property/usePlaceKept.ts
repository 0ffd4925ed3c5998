import { useEffect, useRef, useState } from 'react'
import { useWindowDimensions } from 'react-native'
import type Animated from 'react-native-reanimated'
import type { SharedValue } from 'react-native-reanimated'
import { registerSessionReset } from '@/session/store'

/** Where somebody stood on a page when the account changed, which makes every page anew. */
let left: { page: string; offset: number } | undefined

function takeOffset(page: string): number | undefined {
  const offset = left?.page === page ? left.offset : undefined
  left = undefined
  return offset
}

/** Whoever signs in from the middle of a page comes back to that spot. */
export function usePlaceKept(page: string, offset: SharedValue<number>) {
  const ref = useRef<Animated.ScrollView>(null)
  const window = useWindowDimensions()
  const [start, setStart] = useState(() => takeOffset(page))
  useEffect(
    () =>
      registerSessionReset(() => {
        left = { page, offset: offset.get() }
      }),
    [page, offset],
  )
  /** The page grows while its parts load; the spot is there once there is a screen below it. */
  function onContentSizeChange(_width: number, height: number) {
    if (start === undefined || height < start + window.height / 2) return
    ref.current?.scrollTo({ y: start, animated: false })
    setStart(undefined)
  }
  return { ref, onContentSizeChange }
}
