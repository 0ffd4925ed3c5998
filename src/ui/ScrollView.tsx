import type { Ref } from 'react'
import { ScrollView as PlainScrollView, type ScrollViewProps as PlainScrollViewProps } from 'react-native'
import { KeyboardAwareScrollView } from '@/device/keyboard'

export type ScrollViewProps = PlainScrollViewProps & {
  ref?: Ref<PlainScrollView>
  /** The gap kept between the focused field and the keyboard. */
  bottomOffset?: number
}

/** What a `ref` to the kit's scroll view holds. */
export type ScrollViewHandle = PlainScrollView

export function ScrollView({ ref, bottomOffset = 16, ...props }: ScrollViewProps) {
  if (props.horizontal) return <PlainScrollView {...props} ref={ref} />
  return (
    <KeyboardAwareScrollView
      keyboardShouldPersistTaps="handled"
      {...props}
      bottomOffset={bottomOffset}
      ref={ref as Ref<never>}
    />
  )
}
