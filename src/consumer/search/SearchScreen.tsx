import type { FlashListRef } from '@shopify/flash-list'
import { useLocalSearchParams } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { navigate } from '@/device/navigation'
import type { Listing } from '@/inventory/listing'
import { useAuth } from '@/session/auth'
import { Screen, useDebounced } from '@/ui'
import { FilterSheet } from './FilterSheet'
import { Layer } from './Layer'
import { useSaveSearch, useSearch } from './queries'
import { ResultList } from './ResultList'
import { ResultMap } from './ResultMap'
import { SearchHeader, type SearchMode } from './SearchHeader'
import { filtersOf, ROUTE_KEYS, type RouteParams, searchName, searchQuery, wordsOf } from './searchFilters'

/** Everybody's search of the marketplace. The list and the map each keep their place while the other is shown. */
export function SearchScreen() {
  const params = useLocalSearchParams() as RouteParams
  const { user } = useAuth()
  const [filters, setFilters] = useState(() => filtersOf(params))
  const [text, setText] = useState(() => wordsOf(params) ?? '')
  const [mode, setMode] = useState<SearchMode>('list')
  const [hasMap, setHasMap] = useState(false)
  const [choosing, setChoosing] = useState(false)
  const words = useDebounced(text)
  const query = searchQuery(filters, words)
  const found = useSearch(query)
  const total = found.query.isPlaceholderData ? undefined : found.first?.total
  const { mutate: saveSearch } = useSaveSearch()
  const list = useRef<FlashListRef<Listing>>(null)

  // Another page sent the person here with a search of its own. What stays the same changes nothing.
  const asked = JSON.stringify(ROUTE_KEYS.map((key) => params[key] || null))
  const [answered, setAnswered] = useState(asked)
  if (asked !== answered) {
    setAnswered(asked)
    if (ROUTE_KEYS.some((key) => params[key])) {
      setFilters(filtersOf(params))
      setText(wordsOf(params) ?? text)
    }
  }
  useEffect(() => {
    if (answered) list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [answered])

  const type = (next: string) => {
    setText(next)
    if (filters.localities) setFilters({ ...filters, localities: undefined })
  }
  const show = (next: SearchMode) => {
    setMode(next)
    if (next === 'map') setHasMap(true)
  }
  const alert = () => {
    if (!user) return navigate('/login')
    saveSearch({ name: searchName(filters, words), filters: query, alertsEnabled: true })
  }
  const header = (
    <SearchHeader
      filters={filters}
      onFilters={setFilters}
      text={text}
      onText={type}
      words={words}
      total={total}
      mode={mode}
      onMode={show}
      onSheet={() => setChoosing(true)}
      onAlert={alert}
    />
  )
  return (
    <Screen scroll={false} padded={false}>
      <Layer shown={mode === 'list'}>
        <ResultList ref={list} found={found} header={header} />
      </Layer>
      {hasMap ? (
        <Layer shown={mode === 'map'}>
          <ResultMap query={query} shown={mode === 'map'} header={header} />
        </Layer>
      ) : null}
      <FilterSheet
        open={choosing}
        onClose={() => setChoosing(false)}
        filters={filters}
        onFilters={setFilters}
        total={total}
      />
    </Screen>
  )
}
