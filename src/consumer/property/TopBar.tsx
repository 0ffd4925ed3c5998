import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  interpolate,
  type SharedValue,
  useAnimatedReaction,
  useAnimatedStyle,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { shareText } from '@/device/share'
import { pushLightStatusBar } from '@/device/statusBar'
import { formatPriceShort } from '@/domain'
import { SaveButton } from '@/inventory/SaveButton'
import { useConfig } from '@/session/config'
import { goBack, Row, showError, Txt, useTheme } from '@/ui'
import { PhotoButton } from '../PhotoButton'
import { shareMessage } from './propertyRules'
import type { PropertyListing } from './queries'

const FADES_IN = [200, 260]

/** Buttons over the photos; further down they stand on a bar that names the home. */
export function TopBar({ l, offset }: { l: PropertyListing; offset: SharedValue<number> }) {
  const { c } = useTheme()
  const { top } = useSafeAreaInsets()
  const { app } = useConfig()
  const faded = useAnimatedStyle(() => ({ opacity: interpolate(offset.get(), FADES_IN, [0, 1], 'clamp') }))
  return (
    <View style={[styles.bar, { paddingTop: top + 6 }]}>
      <StatusBarOnPhotos offset={offset} />
      <Animated.View
        style={[
          StyleSheet.absoluteFill,
          styles.ground,
          { backgroundColor: c.bg, borderColor: c.line },
          faded,
        ]}
      />
      <Row gap={10}>
        <PhotoButton accessibilityLabel="Back" icon="chevron-left" onPress={() => goBack()} />
        <Animated.View style={[styles.title, faded]}>
          <Txt v="title" numberOfLines={1}>
            {[formatPriceShort(l.price), l.locality?.name].filter(Boolean).join(' · ')}
          </Txt>
        </Animated.View>
        <PhotoButton
          accessibilityLabel="Share"
          icon="share-2"
          onPress={() => shareText(shareMessage(l, app.siteUrl)).catch(showError)}
        />
        <SaveButton id={l.id} size={22} light />
      </Row>
    </View>
  )
}

/** The phone's clock is white on the photos, and takes its usual colour when the bar stands behind it. */
function StatusBarOnPhotos({ offset }: { offset: SharedValue<number> }) {
  const focused = useIsFocused()
  const [onPhotos, setOnPhotos] = useState(true)
  useAnimatedReaction(
    () => offset.get() < FADES_IN[0]!,
    (now, before) => {
      if (before !== null && now !== before) scheduleOnRN(setOnPhotos, now)
    },
  )
  useEffect(() => (focused && onPhotos ? pushLightStatusBar() : undefined), [focused, onPhotos])
  return null
}

const styles = StyleSheet.create({
  bar: { position: 'absolute', top: 0, left: 0, right: 0, paddingHorizontal: 12, paddingBottom: 8 },
  ground: { borderBottomWidth: 1, pointerEvents: 'none' },
  title: { flex: 1, minWidth: 0, pointerEvents: 'none' },
})
