import { StyleSheet, Text, type TextProps } from 'react-native'

/** A link within a text: it opens at a tap. Whoever holds it selects it, as any other word. */
export const TextLink = ({ style, ...link }: TextProps) => (
  <Text {...link} accessibilityRole="link" onLongPress={keep} style={[styles.link, style]} />
)

const keep = () => {}

const styles = StyleSheet.create({ link: { textDecorationLine: 'underline' } })
