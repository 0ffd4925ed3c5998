import { StyleSheet } from 'react-native'
import { Header, Screen, ScrollView } from '@/ui'
import { NativeDashboard } from './NativeDashboard'

/** A customer's dashboard: figures and charts of their own activity on the marketplace. */
export function CustomerOverview() {
  return (
    <Screen scroll={false} padded={false} edges={['top', 'bottom']}>
      <Header title="My overview" />
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.page}>
        <NativeDashboard role="user" />
      </ScrollView>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { padding: 16 } })
