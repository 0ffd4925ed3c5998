import { StyleSheet } from 'react-native'
import { Button, type ButtonProps } from '@/ui'

/** One of the equal buttons of the entry panel. */
export const Entry = (props: ButtonProps) => (
  <Button size="sm" variant="secondary" {...props} style={styles.entry} />
)

const styles = StyleSheet.create({
  entry: { flexGrow: 1, flexBasis: 140, minWidth: 140, minHeight: 44 },
})
