import { LinearGradient } from 'expo-linear-gradient'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { DiagonalGradient, goBack, Photo, useLightStatusBar } from '@/ui'
import { PhotoButton } from '../PhotoButton'

type CoverProps = {
  url?: string | null
  height: number
  /** Stands at its lower edge. */
  children?: ReactNode
}

/** The picture at the top of a place's or a firm's page, with the way back on it. */
export function Cover({ url, height, children }: CoverProps) {
  useLightStatusBar()
  return (
    <View style={[styles.cover, { height }]}>
      <Photo url={url} width={1000} instead={<DiagonalGradient colors={['#4F46E5', '#7C3AED']} />} />
      <LinearGradient
        colors={['rgba(10,10,25,0.45)', 'rgba(10,10,25,0)', 'rgba(10,10,25,0.75)']}
        locations={[0, 0.45, 1]}
        style={StyleSheet.absoluteFill}
      />
      <CoverBack />
      {children}
    </View>
  )
}

export function CoverBack() {
  const { top } = useSafeAreaInsets()
  return (
    <PhotoButton
      accessibilityLabel="Back"
      icon="chevron-left"
      onPress={() => goBack()}
      style={[styles.back, { top: top + 6 }]}
    />
  )
}

const styles = StyleSheet.create({
  cover: { justifyContent: 'flex-end' },
  back: { position: 'absolute', left: 12 },
})
