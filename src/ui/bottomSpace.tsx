import { createContext, type ReactNode, use, useState } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import {
  type Edge,
  SafeAreaInsetsContext,
  SafeAreaView,
  type SafeAreaViewProps,
} from 'react-native-safe-area-context'
import { useOffline } from '@/session/connection'
import { useSession } from '@/session/store'

/** Height of the tab bar that floats over the pages of a tab, without its distance from the edge. */
export const TAB_BAR_HEIGHT = 64

/** What covers the end of the content: a number where a tab bar or a frame decides it, else the phone's own buttons. */
const BottomSpace = createContext<number | undefined>(undefined)

export const BottomSpaceProvider = BottomSpace.Provider

/** The assistant's button: its size, and how far it stands above the phone's own buttons. */
export const CORNER_BUTTON = { size: 56, bottom: 96 }
const CORNER_HEIGHT = CORNER_BUTTON.bottom + CORNER_BUTTON.size + 8
const FOOTER_HEIGHT = 72

/** How far that button reaches over the end of the content. */
const Corner = createContext(CORNER_HEIGHT)

const BarOnKeyboard = createContext({ height: 0, measure: (_height: number) => {} })

/** Around a whole page. Its `BottomBar` tells its scroll view how far it stands up over the keyboard. */
export function PageFrame(props: SafeAreaViewProps) {
  const [height, measure] = useState(0)
  return (
    <BarOnKeyboard value={{ height, measure }}>
      <SafeAreaView {...props} />
    </BarOnKeyboard>
  )
}

export const useBarOnKeyboard = () => use(BarOnKeyboard)

type FrameContentProps = { space: number | undefined; hasFooter: boolean; children: ReactNode }

/** What a frame holds, between its header and its footer. */
export function FrameContent({ space, hasFooter, children }: FrameContentProps) {
  const tabBar = useTabBarSpace()
  const corner = hasFooter ? CORNER_HEIGHT - FOOTER_HEIGHT - tabBar : CORNER_HEIGHT
  return (
    <BottomSpace value={hasFooter ? 0 : space}>
      <Corner value={corner}>{children}</Corner>
    </BottomSpace>
  )
}

/** For whatever ends in sight by itself: the content of a sheet or of a scroll view. */
export const Uncovered = ({ children }: { children: ReactNode }) => (
  <BottomSpace value={0}>
    <Corner value={0}>{children}</Corner>
  </BottomSpace>
)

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

/** How far the assistant's button reaches up over the content, with a little air; 0 where it stands elsewhere. */
export function useCornerHeight(): number {
  const corner = use(Corner)
  // A page that ends below the phone's buttons has them in its space.
  const inset = Math.min(useBottomSpace(), usePageInset())
  return corner > 0 ? corner + inset : 0
}

/** The style of a scrolled content whose last line can be brought clear of all that covers the page. */
export function useEnding(style: StyleProp<ViewStyle>): StyleProp<ViewStyle> {
  const space = useBottomSpace()
  const corner = useCornerHeight()
  const isSignedIn = useSession(({ session }) => !!session)
  const { paddingBottom, paddingVertical, padding } = StyleSheet.flatten(style) ?? {}
  const given = paddingBottom ?? paddingVertical ?? padding
  const own = typeof given === 'number' ? given : 0
  const needed = Math.max(own + space, isSignedIn ? corner : 0)
  return needed > own ? [style, { paddingBottom: needed }] : style
}
