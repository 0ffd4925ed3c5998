import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Icon, type IconName, NativeCard, Row, Txt, useTheme } from '@/ui'

type DayCardProps = {
  icon: IconName
  /** Six-digit hex: the square behind the icon is made by appending its alpha. */
  tint?: string
  title: string
  text?: string | null
  /** Stands at the end of the title's row, or below it where there is no room. */
  right?: ReactNode
  onPress: () => void
  style?: StyleProp<ViewStyle>
}

/** One thing of the day: what it is, what matters about it, and the way there. */
export function DayCard({ icon, tint, title, text, right, onPress, style }: DayCardProps) {
  const { c } = useTheme()
  const color = tint ?? c.brand
  return (
    <NativeCard onPress={onPress} style={style}>
      <Row gap={12}>
        <View style={[styles.icon, { backgroundColor: `${color}1f` }]}>
          <Icon name={icon} size={19} color={color} />
        </View>
        <View style={styles.texts}>
          <Row wrap gap={6}>
            <Txt v="title" numberOfLines={2} style={styles.title}>
              {title}
            </Txt>
            {right}
          </Row>
          {text ? (
            <Txt v="small" color="muted" numberOfLines={3}>
              {text}
            </Txt>
          ) : null}
        </View>
        <Icon name="chevron-right" size={18} color="subtle" />
      </Row>
    </NativeCard>
  )
}

const styles = StyleSheet.create({
  icon: { width: 40, height: 40, borderRadius: 13, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { flexGrow: 1, flexShrink: 1, flexBasis: 130 },
})
