import { useRef } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { ScrollViewHandle } from '@/ui'

/** Scrolls a page to the tabs below its header. `startsAtTabs` opens the page scrolled to them. */
export function useScrollToTabs(startsAtTabs: boolean) {
  const scrollView = useRef<ScrollViewHandle>(null)
  const tabsTop = useRef(0)
  const mustShowTabs = useRef(startsAtTabs)
  const scroll = (animated: boolean) => scrollView.current?.scrollTo({ y: tabsTop.current, animated })
  return {
    scrollView,
    scrollToTabs: () => scroll(true),
    /** The `onLayout` of the view above the tabs. */
    onLayoutAboveTabs({ nativeEvent }: LayoutChangeEvent) {
      tabsTop.current = nativeEvent.layout.height
      if (mustShowTabs.current) scroll(false)
      mustShowTabs.current = false
    },
  }
}
