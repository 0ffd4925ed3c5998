import { StyleSheet, View } from 'react-native'
import { type ColorRole, Icon, type IconName, Row, Txt, type TxtVariant, useTheme } from '..'
import { Specimen } from './Specimen'

const VARIANTS: TxtVariant[] = [
  'display',
  'h1',
  'h2',
  'h3',
  'title',
  'body',
  'bodyStrong',
  'small',
  'caption',
  'label',
]

const ICONS: IconName[] = [
  'house',
  'building-2',
  'key-round',
  'bed-double',
  'bath',
  'car',
  'map-pin',
  'indian-rupee',
  'phone',
  'whatsapp',
  'message-circle',
  'calendar-days',
  'camera',
  'file-text',
  'users',
  'shield-check',
  'search',
  'sliders-horizontal',
]

export function Foundations() {
  const { c } = useTheme()
  return (
    <>
      <Specimen name="Txt">
        {VARIANTS.map((v) => (
          <Txt key={v} v={v}>
            3 BHK in Sector 54, Gurugram
          </Txt>
        ))}
      </Specimen>
      <Specimen name="Colours" row>
        {(Object.keys(c) as ColorRole[]).map((role) => (
          <View key={role} style={styles.swatch}>
            <View style={[styles.color, { backgroundColor: c[role], borderColor: c.line }]} />
            <Txt v="caption" color="muted">
              {role}
            </Txt>
          </View>
        ))}
      </Specimen>
      <Specimen name="Icon">
        <Row wrap gap={18}>
          {ICONS.map((name) => (
            <Icon key={name} name={name} size={24} />
          ))}
          <Icon name="heart" size={24} color="danger" filled />
          <Icon name="star" size={24} color="warning" filled />
          <Icon name="bookmark" size={24} color="brand" filled />
        </Row>
      </Specimen>
    </>
  )
}

const styles = StyleSheet.create({
  swatch: { width: 62, gap: 4, alignItems: 'center' },
  color: { width: 62, height: 40, borderRadius: 12, borderWidth: 1 },
})
