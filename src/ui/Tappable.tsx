import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { PressableScale } from './PressableScale'

type TappableProps = {
  onPress?: () => void
  accessibilityLabel?: string
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Something that may lead on; it looks the same with and without a way there. */
export function Tappable({ onPress, ...rest }: TappableProps) {
  if (!onPress) return <View accessible {...rest} />
  return <PressableScale accessibilityRole="button" onPress={onPress} {...rest} />
}
