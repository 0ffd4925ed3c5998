import { Text, type TextProps } from 'react-native'

/** One line that shrinks where there is little room: half a figure reads as another one. */
export const FigureText = (props: TextProps) => (
  <Text {...props} numberOfLines={1} adjustsFontSizeToFit minimumFontScale={0.5} />
)
