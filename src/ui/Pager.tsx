import { StyleSheet } from 'react-native'
import { Button } from './Button'
import { Row, Txt } from './Txt'

type PagerProps = {
  page: number
  onPage: (page: number) => void
  /** Of a reply that counts its pages. */
  totalPages?: number
  /** Of a reply that only says whether there are more. */
  hasMore?: boolean
}

/** Turns the pages of results that are shown one at a time; draws nothing when there is only one. */
export function Pager({ page, onPage, totalPages, hasMore = page < (totalPages ?? 1) }: PagerProps) {
  if (page <= 1 && !hasMore) return null
  return (
    <Row gap={12} justify="space-between">
      <Button
        repeats
        size="sm"
        variant="secondary"
        title="Previous"
        disabled={page <= 1}
        onPress={() => onPage(page - 1)}
        style={styles.turn}
      />
      <Txt v="small" color="muted" accessibilityLiveRegion="polite" style={styles.place}>
        {totalPages ? `Page ${page} of ${totalPages}` : `Page ${page}`}
      </Txt>
      <Button
        repeats
        size="sm"
        variant="secondary"
        title="Next"
        disabled={!hasMore}
        onPress={() => onPage(page + 1)}
        style={styles.turn}
      />
    </Row>
  )
}

const styles = StyleSheet.create({ turn: { minWidth: 104 }, place: { flexShrink: 1, textAlign: 'center' } })
