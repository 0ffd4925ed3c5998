import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import Svg, { Path } from 'react-native-svg'
import { BRAND_GRADIENT, DiagonalGradient, goBack, Icon, IconBtn, Row, Txt } from '@/ui'

/** The path of an SVG with the outlines of buildings. */
const SKYLINE =
  'M0 90V58h26V40l16-12 16 12v18h14V22h34v36h12V46h30V12h8V4h14v8h8v46h16V34l20-16 20 16v24h14V28h36v30h12V44h24V30h28v28h16V20h30v38h16v32z'

export function SignInHeader({
  siteName,
  title,
  subtitle,
}: {
  siteName: string
  title: string
  subtitle: string
}) {
  const { top } = useSafeAreaInsets()
  return (
    <DiagonalGradient colors={BRAND_GRADIENT} style={[styles.band, { paddingTop: top + 12 }]}>
      <Svg viewBox="0 0 430 90" preserveAspectRatio="xMidYMax slice" style={styles.skyline} aria-hidden>
        <Path d={SKYLINE} fill="#fff" fillOpacity={0.09} />
      </Svg>
      <Row justify="space-between">
        <Txt v="h3" color="white">
          {siteName}
        </Txt>
        <IconBtn accessibilityLabel="Close" onPress={() => goBack('/(user)/home')} style={styles.close}>
          <Icon name="x" size={20} color="white" />
        </IconBtn>
      </Row>
      <View>
        <Txt v="display" color="white" accessibilityRole="header">
          {title}
        </Txt>
        <Txt color="rgba(255,255,255,0.85)">{subtitle}</Txt>
      </View>
    </DiagonalGradient>
  )
}

const styles = StyleSheet.create({
  band: { gap: 24, paddingHorizontal: 20, paddingBottom: 76 },
  skyline: { position: 'absolute', left: 0, right: 0, bottom: 0, height: 110, pointerEvents: 'none' },
  close: { backgroundColor: 'rgba(255,255,255,0.16)', marginRight: -4 },
})
