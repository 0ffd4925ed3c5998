import { hashKey } from '@tanstack/react-query'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { navigate } from '@/device/navigation'
import { path } from '@/domain'
import { useBottomSpace } from '@/ui'
import { MapView } from '../map/MapView'
import { toPoints } from '../map/mapPage'
import { useMapSearch } from './queries'
import type { SearchQuery } from './searchFilters'

type ResultMapProps = { query: SearchQuery; shown: boolean; top: number }

/** All homes found, with their prices. */
export function ResultMap({ query, shown, top }: ResultMapProps) {
  const space = useBottomSpace()
  // While the list is shown the map stays as it is; it catches up when people come back to it.
  const [drawn, setDrawn] = useState(query)
  if (shown && hashKey(['search-map', query]) !== hashKey(['search-map', drawn])) setDrawn(query)
  const { data: rows = [] } = useMapSearch(drawn, shown)
  const open = (id: string) => {
    const row = rows.find((each) => each.id === id)
    if (row) navigate(path`/property/${row.slug}`)
  }
  return (
    <View style={[styles.page, { paddingTop: top, paddingBottom: space }]}>
      <MapView height="100%" points={toPoints(rows)} onPick={open} />
    </View>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
