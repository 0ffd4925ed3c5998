import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Header, Screen, Segmented } from '@/ui'
import { OwnerDirectory } from './OwnerDirectory'
import { TenancyList } from './TenancyList'

const VIEWS = [
  { value: 'owners', label: 'Owners' },
  { value: 'tenancies', label: 'Leases' },
] as const

/** The owners of the homes that the firm lets, and the tenancies. */
export function Owners() {
  const [view, setView] = useState<(typeof VIEWS)[number]['value']>('owners')
  return (
    <Screen scroll={false} padded={false}>
      <Header title="Owners & leases" subtitle="Lease ख़त्म होने से पहले reminder" />
      <View style={styles.views}>
        <Segmented value={view} onChange={setView} options={VIEWS} />
      </View>
      {view === 'owners' ? <OwnerDirectory /> : <TenancyList />}
    </Screen>
  )
}

const styles = StyleSheet.create({ views: { paddingHorizontal: 16, paddingTop: 16 } })
