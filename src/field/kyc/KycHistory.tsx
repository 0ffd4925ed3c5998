import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { errorMessage } from '@/session/client'
import { Button, Card, InlineLoader, Sheet, Txt } from '@/ui'
import { KycMedia } from './KycMedia'
import { type KycHistoryRow, useKycHistory } from './queries'

/** What a member (or, without one, the signed-in person) has sent in before. */
export function KycHistory({ member }: { member?: string }) {
  const [open, setOpen] = useState(false)
  const { query, items, hasMore, loadingMore, loadMore } = useKycHistory(member, open)
  return (
    <View style={styles.start}>
      <Button
        size="sm"
        variant="secondary"
        icon="history"
        title="पिछली KYC submissions"
        onPress={() => setOpen(true)}
      />
      <Sheet open={open} onClose={() => setOpen(false)} title="KYC इतिहास">
        {query.error ? (
          <>
            <Txt color="danger">{errorMessage(query.error)}</Txt>
            <Button variant="secondary" title="Retry" onPress={() => void query.refetch()} />
          </>
        ) : query.isPending ? (
          <InlineLoader />
        ) : (
          <>
            {items.length ? null : <Txt color="muted">पिछली submission नहीं है।</Txt>}
            {items.map((item) => (
              <HistoryItem key={item.id} {...item} />
            ))}
            {hasMore ? (
              <Button variant="secondary" title="और देखें" loading={loadingMore} onPress={loadMore} />
            ) : null}
          </>
        )}
      </Sheet>
    </View>
  )
}

function HistoryItem({ docType, docNumber, status, createdAt, reviewNote, fileUrl }: KycHistoryRow) {
  // The number of a card is nobody's business here.
  const pose = docNumber?.startsWith('LIVELINESS_') ? docNumber : null
  const at = new Date(createdAt).toLocaleString()
  return (
    <Card style={styles.item}>
      <Txt v="caption" color="muted">
        {[docType, pose, status, at].filter(Boolean).join(' · ')}
      </Txt>
      {reviewNote ? <Txt>{reviewNote}</Txt> : null}
      {fileUrl ? <KycMedia uri={fileUrl} style={styles.media} /> : null}
    </Card>
  )
}

const styles = StyleSheet.create({
  start: { alignItems: 'flex-start' },
  item: { gap: 8 },
  media: { height: 250 },
})
