import type { Ref } from 'react'
import { ScrollView as PlainScrollView, type ScrollViewProps as PlainScrollViewProps } from 'react-native'
import { KeyboardAwareScrollView } from '@/device/keyboard'
import { BottomSpaceProvider, endingAbove, useBottomSpace } from './bottomSpace'

export type ScrollViewProps = PlainScrollViewProps & {
  ref?: Ref<PlainScrollView>
  /** The gap kept between the focused field and the keyboard: room for a `BottomBar`. */
  bottomOffset?: number
}

/** What a `ref` to the kit's scroll view holds. */
export type ScrollViewHandle = PlainScrollView

export function ScrollView({ ref, bottomOffset = 88, children, ...props }: ScrollViewProps) {
  const space = useBottomSpace()
  if (props.horizontal)
    return (
      <PlainScrollView {...props} ref={ref}>
        {children}
      </PlainScrollView>
    )
  return (
    <KeyboardAwareScrollView
      keyboardShouldPersistTaps="handled"
      {...props}
      contentContainerStyle={endingAbove(space, props.contentContainerStyle)}
      bottomOffset={bottomOffset}
      ref={ref as Ref<never>}
    >
      <BottomSpaceProvider value={0}>{children}</BottomSpaceProvider>
    </KeyboardAwareScrollView>
  )
}
