import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'

type LayerProps = {
  shown: boolean
  /** Dimmed: something newer is on its way. */
  old?: boolean
  children: ReactNode
}

/** One of several views in the same place. A hidden one keeps its size, and so where it was scrolled to. */
export const Layer = ({ shown, old, children }: LayerProps) => (
  <View
    aria-hidden={!shown}
    importantForAccessibility={shown ? 'auto' : 'no-hide-descendants'}
    style={[StyleSheet.absoluteFill, old && { opacity: 0.5 }, shown ? null : HIDDEN]}
  >
    {children}
  </View>
)

// Out of sight is enough on a phone; a browser would still lead the keyboard there.
const HIDDEN = { transform: [{ translateX: -10_000 }], visibility: 'hidden' } as ViewStyle
