import { useLayoutEffect, useRef } from 'react'
import { Text, type TextProps } from 'react-native'

/** A browser shrinks no text by itself. */
export function FigureText(props: TextProps) {
  const text = useRef<Text>(null)
  useLayoutEffect(() => {
    const element = text.current as unknown as HTMLElement
    // Told at once, and again when the page gets its width or the text its letters.
    const watch = new ResizeObserver(() => {
      element.style.zoom = ''
      const { clientWidth, scrollWidth } = element
      if (scrollWidth > clientWidth) element.style.zoom = String((clientWidth - 2) / scrollWidth)
    })
    watch.observe(element)
    return () => watch.disconnect()
  })
  return <Text {...props} ref={text} numberOfLines={1} />
}
