import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { plural } from '@/domain'
import { KeptFormNote } from '@/drafts/formParts'
import { useSectorNames } from '@/inventory/queries'
import { Badge, BrokerScreen, Button, ErrorView, Row, ScrollView, Txt, useTheme } from '@/ui'
import { isReady, isWaiting } from './book'
import { ListingCard } from './ListingCard'
import { ListingEditor } from './ListingEditor'
import { PageStrip, PreviewCard } from './PageCards'
import { useBook } from './useBook'

/** Turns the pages of a paper listing book into rental listings. */
export function ListingScanner() {
  const { c } = useTheme()
  const book = useBook()
  const { data: localities = [] } = useSectorNames()
  const [editing, setEditing] = useState<string>()
  const { pages, rows, failure, sending } = book
  const names = new Map(localities.map(({ id, name }) => [id, name]))
  const waiting = rows.filter(isWaiting)
  const ready = waiting.filter(isReady).length
  const edited = rows.find(({ key }) => key === editing)
  return (
    <BrokerScreen back title="AI listing-book scanner" subtitle="Register के पन्ने scan करें → rent listings">
      <ScrollView contentContainerStyle={styles.page}>
        <PreviewCard
          pages={pages}
          isReading={book.isReading}
          onScan={() => void book.scan()}
          onChoose={() => void book.choose()}
        />
        {pages.length ? <PageStrip pages={pages} onReadAgain={book.readAgain} /> : null}
        {failure ? <ErrorView error={failure} /> : null}
        {book.isReading ? null : <KeptFormNote form={book.form} />}
        {rows.length ? (
          <>
            <Row wrap justify="space-between">
              <Txt v="title" style={styles.heading}>
                {`${plural(rows.length, 'row')} — tap करके edit करें`}
              </Txt>
              <Badge
                label={`${ready}/${waiting.length} ready`}
                color={ready === waiting.length ? c.success : c.warning}
              />
            </Row>
            {rows.map((row, index) => (
              <ListingCard
                key={row.key}
                row={row}
                index={index}
                locality={names.get(row.listing.localityId ?? '')}
                onEdit={setEditing}
                onRemove={book.removeRow}
              />
            ))}
            <View style={styles.ways}>
              <Button
                size="lg"
                title={`${plural(waiting.length, 'listing')} approval के लिए भेजें`}
                loading={sending === 'submit'}
                disabled={!!sending || !waiting.length}
                onPress={() => book.send(true)}
              />
              <Button
                variant="secondary"
                title="Drafts में डालें (photos बाद में)"
                loading={sending === 'draft'}
                disabled={!!sending || !waiting.length}
                onPress={() => book.send(false)}
              />
              <Txt v="caption" color="muted" style={styles.note}>
                हर listing admin approval के बाद ही live होती है।
              </Txt>
            </View>
          </>
        ) : null}
      </ScrollView>
      {edited ? (
        <ListingEditor
          key={edited.key}
          row={edited}
          localities={localities}
          onChange={(changes) => book.changeRow(edited.key, changes)}
          onClose={() => setEditing(undefined)}
        />
      ) : null}
    </BrokerScreen>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12, padding: 16 },
  heading: { flexShrink: 1 },
  ways: { gap: 10, marginTop: 6 },
  note: { textAlign: 'center' },
})
