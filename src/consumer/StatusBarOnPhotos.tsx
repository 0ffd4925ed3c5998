import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { type SharedValue, useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { pushLightStatusBar } from '@/device/statusBar'

type StatusBarOnPhotosProps = {
  /** How far the page is scrolled. */
  offset: SharedValue<number>
  /** So far down the page's own ground stands behind the clock. */
  until: number
}

/** The phone's clock is white on the photos at the top of a page, and takes its usual colour below them. */
export function StatusBarOnPhotos({ offset, until }: StatusBarOnPhotosProps) {
  const focused = useIsFocused()
  const [onPhotos, setOnPhotos] = useState(true)
  useAnimatedReaction(
    () => offset.get() < until,
    (now, before) => {
      if (before !== null && now !== before) scheduleOnRN(setOnPhotos, now)
    },
  )
  useEffect(() => (focused && onPhotos ? pushLightStatusBar() : undefined), [focused, onPhotos])
  return null
}
