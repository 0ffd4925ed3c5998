import { StyleSheet } from 'react-native'
import { Icon, Row, radius, Txt, useTheme } from '@/ui'

/** Warns customers not to pay a token (deposit) for a home that they haven't seen. */
export function SafetyNote() {
  const { c } = useTheme()
  return (
    <Row
      gap={12}
      align="flex-start"
      style={[styles.note, { borderColor: `${c.warning}66`, backgroundColor: `${c.warning}14` }]}
    >
      <Icon name="shield-alert" size={20} color="warning" />
      <Txt v="small" style={styles.text}>
        Property देखे बिना token / advance न दें। Payment हमेशा visit और agreement के बाद करें — शक हो तो listing
        report करें।
      </Txt>
    </Row>
  )
}

const styles = StyleSheet.create({
  note: { padding: 14, borderWidth: 1, borderRadius: radius.lg },
  text: { flex: 1 },
})
