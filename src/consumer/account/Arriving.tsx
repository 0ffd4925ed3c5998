import type { ReactNode } from 'react'
import Animated, { FadeInDown, ReduceMotion } from 'react-native-reanimated'

/** A row of a list; the first ones come in one after the other. */
export const Arriving = ({ place, children }: { place: number; children: ReactNode }) => (
  <Animated.View
    entering={FadeInDown.delay(40 * Math.min(place, 12)).reduceMotion(ReduceMotion.System)}
    style={{ paddingBottom: 12 }}
  >
    {children}
  </Animated.View>
)
