import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { plural } from '@/domain'
import { useRealtime } from '@/session/realtime'
import {
  BrokerScreen,
  Empty,
  InlineLoader,
  JumpFlatList,
  Placeholder,
  QueryState,
  QuietRefresh,
  useDebounced,
  useNow,
  useOpening,
} from '@/ui'
import { NothingMatches } from '../FilterChips'
import type { LeadRow } from '../records'
import { FilterSheet } from './FilterSheet'
import { LeadItem } from './LeadItem'
import { ListHeader } from './ListHeader'
import { countFilters, filtersOfRoute, furtherChips, type LeadFilters } from './leadFilters'
import { useLeads } from './queries'

/** The firm's clients. Coming in by a link starts the list afresh with its filters. */
export function Leads() {
  const opened = filtersOfRoute(useLocalSearchParams())
  return <LeadList key={useOpening()} opened={opened} />
}

function LeadList({ opened }: { opened: LeadFilters }) {
  const now = useNow()
  const [sheetOpen, setSheetOpen] = useState(false)
  const [state, setState] = useState({ filters: opened, typing: false })
  const settled = useDebounced(state)
  const { filters } = state
  const further = furtherChips(filters)
  // A choice counts at once, a text when nobody types on.
  const list = useLeads(state.typing ? settled.filters : filters)
  const change = (next: LeadFilters) => setState({ filters: next, typing: false })
  const type = (next: LeadFilters) => setState({ filters: next, typing: true })

  useRealtime('notification', () => void list.refresh())

  return (
    <BrokerScreen
      title="Leads & Requirements"
      subtitle={list.first ? plural(list.first.total, 'contact') : 'Contacts, follow-ups and visits.'}
    >
      <JumpFlatList
        data={list.items}
        extraData={now}
        keyExtractor={({ id }) => id}
        renderItem={renderRow}
        ListHeaderComponent={
          <ListHeader
            filters={filters}
            onChange={change}
            onType={type}
            onOpenFilters={() => setSheetOpen(true)}
          />
        }
        ListEmptyComponent={
          <QueryState
            query={list.query}
            loading={<LoadingRows />}
            empty={
              countFilters(filters) || further.length ? (
                <NothingMatches chips={further} onChange={change} />
              ) : (
                <Empty
                  icon="users"
                  title="No leads yet"
                  text="Add a contact or capture a requirement from Inbox."
                />
              )
            }
          />
        }
        ListFooterComponent={list.loadingMore ? <InlineLoader style={styles.more} /> : null}
        onEndReached={list.loadMore}
        onEndReachedThreshold={2}
        refreshControl={
          <QuietRefresh refreshing={list.query.isRefetching} onRefresh={() => void list.refresh()} />
        }
        contentContainerStyle={styles.list}
      />
      <FilterSheet open={sheetOpen} onClose={() => setSheetOpen(false)} filters={filters} onChange={change} />
    </BrokerScreen>
  )
}

const renderRow = ({ item, extraData }: { item: LeadRow; extraData?: number }) => (
  <LeadItem lead={item} now={extraData ?? 0} />
)

const LoadingRows = () => (
  <View style={styles.loading}>
    <Placeholder h={138} />
    <Placeholder h={138} />
    <Placeholder h={138} />
  </View>
)

const styles = StyleSheet.create({
  list: { padding: 16 },
  loading: { gap: 12 },
  more: { alignSelf: 'center', padding: 16 },
})
