import { LinearGradient, type LinearGradientProps } from 'expo-linear-gradient'
import { StyleSheet } from 'react-native'

/** From the brand's bright purple to its deep one, for white words. */
export const BRAND_GRADIENT = ['#6728ED', '#3E10BA'] as const

/** Colours from the top left corner to the bottom right; without a style of its own it fills its parent. */
export const DiagonalGradient = (props: LinearGradientProps) => (
  <LinearGradient start={{ x: 0, y: 0 }} end={{ x: 1, y: 1 }} style={StyleSheet.absoluteFill} {...props} />
)
