import { createContext, type ReactNode, use } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { Card } from './display'
import { Txt } from './Txt'
import { useTheme } from './theme'

const InGroup = createContext(false)

/** What a row wears inside a `RowGroup`; null for a row that stands alone. */
export function useGroupedRow(): ViewStyle | null {
  const { c } = useTheme()
  return use(InGroup) ? { ...styles.row, borderColor: c.line } : null
}

/** Rows that belong together, in one card with hairlines between them: settings, choices, ways on. */
export function RowGroup({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <View style={styles.group}>
      {title ? (
        <Txt v="label" color="muted" accessibilityRole="header" style={styles.title}>
          {title}
        </Txt>
      ) : null}
      <Card style={styles.card}>
        <InGroup value={true}>
          {/* Hides the first row's line, also when rows above it draw nothing. */}
          <View style={styles.rows}>{children}</View>
        </InGroup>
      </Card>
    </View>
  )
}

const styles = StyleSheet.create({
  group: { gap: 8 },
  title: { paddingHorizontal: 4 },
  card: { padding: 0, overflow: 'hidden' },
  rows: { marginTop: -1 },
  row: { minHeight: 60, paddingHorizontal: 14, paddingVertical: 10, borderTopWidth: 1 },
})
