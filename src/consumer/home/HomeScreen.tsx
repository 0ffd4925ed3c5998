import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { Placeholder, QueryState, Row, useEnding, useLightStatusBar, useStatusScrim, useTheme } from '@/ui'
import { Hero } from './Hero'
import { arrangeHomepage } from './homeRules'
import { useHomepage } from './queries'
import { Section } from './Section'

/** The marketplace's front page, open to everyone: what the platform's staff arranged, in their order. */
export function HomeScreen() {
  const { c } = useTheme()
  const homepage = useHomepage()
  const { hero, sections } = arrangeHomepage(homepage.data)
  const scrim = useStatusScrim()
  const ending = useEnding(styles.content)
  useLightStatusBar()
  return (
    <View style={[styles.page, { backgroundColor: c.bg }]}>
      <Animated.ScrollView
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={16}
        onScroll={scrim.onScroll}
        contentContainerStyle={ending}
      >
        <Hero s={hero} />
        <QueryState query={homepage} loading={<HomeLoading />} style={styles.inset} />
        {sections.map((section) => (
          <Section key={section.id} s={section} />
        ))}
      </Animated.ScrollView>
      {scrim.view}
    </View>
  )
}

const HomeLoading = () => (
  <View style={[styles.inset, styles.loading]}>
    <Placeholder h={24} w="50%" r={8} />
    <Row gap={12}>
      <Placeholder h={200} w={168} />
      <Placeholder h={200} w={168} />
    </Row>
    <Placeholder h={260} />
  </View>
)

const styles = StyleSheet.create({
  page: { flex: 1 },
  content: { gap: 32, paddingBottom: 32 },
  inset: { paddingHorizontal: 16 },
  loading: { gap: 14, overflow: 'hidden' },
})
