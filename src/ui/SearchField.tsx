import { StyleSheet } from 'react-native'
import { IconBtn } from './Button'
import { Icon } from './Icon'
import { Input, type InputProps } from './inputs'

type SearchFieldProps = Omit<InputProps, 'value' | 'onChange' | 'onChangeText' | 'icon' | 'trailing'> & {
  value: string
  onChange: (text: string) => void
}

export function SearchField({ value, onChange, ...rest }: SearchFieldProps) {
  return (
    <Input
      autoCorrect={false}
      returnKeyType="search"
      {...rest}
      icon="search"
      value={value}
      onChangeText={onChange}
      trailing={
        value ? (
          <IconBtn accessibilityLabel="Clear search" onPress={() => onChange('')} style={styles.clear}>
            <Icon name="x" size={18} color="muted" />
          </IconBtn>
        ) : null
      }
    />
  )
}

const styles = StyleSheet.create({ clear: { marginRight: -12 } })
