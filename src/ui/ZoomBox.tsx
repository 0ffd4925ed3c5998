import { type ReactNode, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { ResumableZoom, type ResumableZoomRefType } from 'react-native-zoom-toolkit'
import { radius, useTheme } from './theme'

type ZoomBoxProps = {
  /** Of the content, which may be larger than the box. */
  width: number
  height: number
  /** The most that the box takes of the page; it is never higher than its content. */
  boxHeight: number
  children: ReactNode
}

/** Something large to look at closely: moved with one finger, enlarged up to five times with two. */
export function ZoomBox({ width, height, boxHeight, children }: ZoomBoxProps) {
  const { c } = useTheme()
  const zoom = useRef<ResumableZoomRefType>(null)
  // Reading begins at the upper left; the zoom would begin in the middle, and keeps what is too far within bounds.
  const toStart = () =>
    requestAnimationFrame(() =>
      zoom.current?.setTransformState({ translateX: width, translateY: height, scale: 1 }, false),
    )
  return (
    // A sheet is a window of its own, which the gestures of the page below don't reach.
    <GestureHandlerRootView
      style={[styles.box, { height: Math.min(height, boxHeight), backgroundColor: c.surface2 }]}
    >
      <ResumableZoom ref={zoom} maxScale={5} tapsEnabled={false}>
        <View onLayout={toStart} style={{ width, height, pointerEvents: 'none' }}>
          {children}
        </View>
      </ResumableZoom>
    </GestureHandlerRootView>
  )
}

const styles = StyleSheet.create({ box: { borderRadius: radius.md, overflow: 'hidden' } })
