import { StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/runtime'
import { IconBtn } from './Button'
import { Icon, type IconName } from './Icon'
import { FieldLabel } from './inputs'
import { Pressable } from './Pressable'
import { explainPermission } from './permission'
import { Txt } from './Txt'
import { radius, useTheme } from './theme'

type PickFieldProps = {
  label?: string
  /** The label stands in the field, before what is chosen. */
  inline?: boolean
  /** What is chosen, or the invitation to choose. */
  text: string
  chosen: boolean
  icon: IconName
  onPress: () => void
  /** Offered while something is chosen. */
  onClear?: () => void
  disabled?: boolean
  access?: boolean
  expanded?: boolean
}

/** A field that opens something to choose from, beside which a text field looks at home. */
export function PickField({
  label,
  inline = false,
  text,
  chosen,
  icon,
  onPress,
  onClear,
  disabled = false,
  access = true,
  expanded,
}: PickFieldProps) {
  const { c } = useTheme()
  const t = useT()
  const clearable = chosen && onClear && !disabled
  return (
    <View style={styles.field}>
      {label && !inline ? <FieldLabel>{label}</FieldLabel> : null}
      <View
        style={[
          styles.box,
          { borderColor: c.line, backgroundColor: c.surface },
          (disabled || !access) && styles.dimmed,
        ]}
      >
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={t(label ?? text)}
          accessibilityValue={label ? { text: t(text) } : undefined}
          accessibilityState={{ disabled, expanded }}
          disabled={disabled}
          onPress={access ? onPress : explainPermission}
          style={styles.press}
        >
          {inline ? (
            <Txt v="small" color="muted" style={styles.shrink}>
              {label}
            </Txt>
          ) : null}
          <Txt color={chosen ? 'fg' : 'muted'} style={inline ? styles.end : styles.text}>
            {text}
          </Txt>
          {clearable ? null : <Icon name={icon} size={18} color="muted" />}
        </Pressable>
        {clearable ? (
          <IconBtn accessibilityLabel={`${t('Clear')} ${label ? t(label) : ''}`.trim()} onPress={onClear}>
            <Icon name="x" size={18} color="muted" />
          </IconBtn>
        ) : null}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  field: { flexGrow: 1, gap: 6 },
  box: { flexDirection: 'row', alignItems: 'center', borderWidth: 1.5, borderRadius: radius.md },
  press: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    // Two in a row of a narrow phone still show "Not recorded" on one line.
    gap: 2,
    minHeight: 47,
    paddingLeft: 14,
    paddingRight: 10,
    paddingVertical: 8,
  },
  text: { flex: 1 },
  // Both have the room that their words need.
  end: { flexGrow: 1, flexShrink: 1, textAlign: 'right', paddingLeft: 8, paddingRight: 4 },
  shrink: { flexShrink: 1 },
  dimmed: { opacity: 0.6 },
})
