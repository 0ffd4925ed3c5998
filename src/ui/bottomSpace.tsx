import { createContext, use } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { type Edge, SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { useOffline } from '@/session/connection'

/** Height of the tab bar that floats over the pages of a tab, without its distance from the edge. */
export const TAB_BAR_HEIGHT = 64

/** What covers the end of the content: a number where a tab bar or a frame decides it, else the phone's own buttons. */
const BottomSpace = createContext<number | undefined>(undefined)

/** For frames: 0 tells the content that nothing covers it. */
export const BottomSpaceProvider = BottomSpace.Provider

/** The part of a page under the phone's own buttons. Offline, the strip below every page stands there instead. */
export function usePageInset(): number {
  const inset = use(SafeAreaInsetsContext)?.bottom ?? 0
  return useOffline() ? 0 : inset
}

/** How much the floating tab bar covers of the end of the page; 0 outside tabs. */
export const useTabBarSpace = (): number => use(BottomSpace) ?? 0

/** The same, and outside tabs what the phone's own buttons cover. The kit's scroll views and lists keep it free. */
export function useBottomSpace(): number {
  const inset = usePageInset()
  return use(BottomSpace) ?? inset
}

/** A frame that asks for the bottom edge gets it where nothing else stands there already. */
export function useFrameEdges(edges: readonly Edge[]) {
  const space = use(BottomSpace)
  const offline = useOffline()
  const keepsClear = edges.includes('bottom') && space === undefined && !offline
  return {
    edges: keepsClear ? edges : edges.filter((edge) => edge !== 'bottom'),
    /** For the frame's `BottomSpaceProvider`. */
    space: keepsClear ? 0 : space,
  }
}

/** The distance of the tab bar from the window's edge. */
export const useTabBarMargin = (): number => Math.max(usePageInset(), 8)

/** The style of a scrolled content that ends above what covers the page. */
export function endingAbove(space: number, style: StyleProp<ViewStyle>): StyleProp<ViewStyle> {
  if (space === 0) return style
  const { paddingBottom, paddingVertical, padding } = StyleSheet.flatten(style) ?? {}
  const own = paddingBottom ?? paddingVertical ?? padding
  return [style, { paddingBottom: (typeof own === 'number' ? own : 0) + space }]
}
