import type { ReactElement } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import Animated, { FadeInRight } from 'react-native-reanimated'

type HScrollProps<T> = {
  data: readonly T[]
  keyOf: (item: T) => string
  render: (item: T, index: number) => ReactElement
}

const SHADOW = 16

const Gap = () => <View style={styles.gap} />

/** A strip of tiles of one kind, from edge to edge of the page. */
export function HScroll<T>({ data, keyOf, render }: HScrollProps<T>) {
  return (
    <FlatList
      horizontal
      data={data}
      keyExtractor={keyOf}
      showsHorizontalScrollIndicator={false}
      initialNumToRender={4}
      ItemSeparatorComponent={Gap}
      style={styles.strip}
      contentContainerStyle={styles.content}
      renderItem={({ item, index }) => (
        <Animated.View entering={FadeInRight.delay(60 * Math.min(index, 6))} style={styles.tile}>
          {render(item, index)}
        </Animated.View>
      )}
    />
  )
}

const styles = StyleSheet.create({
  // The strip cuts off what leaves it: room for the tiles' shadows, taken back outside.
  strip: { marginVertical: -SHADOW },
  content: { paddingHorizontal: 16, paddingVertical: SHADOW },
  gap: { width: 12 },
  // Tiles of one strip are as high as the highest.
  tile: { flexGrow: 1 },
})
