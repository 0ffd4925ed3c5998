import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatPhone, type InventoryRecord, type PublishedListing, written } from '@/domain'
import { useAuth } from '@/session/auth'
import { errorMessage } from '@/session/client'
import { registerSessionReset } from '@/session/store'
import { Button, Card, CardTitle, Input, Placeholder, QueryState, Row, Txt } from '@/ui'
import { PublicListing } from './PublicListing'
import { usePublicationPreview, useReviewPublication, useWithdrawPublication } from './queries'

type PublicationReviewProps =
  | { /** Whose public listing may be withdrawn. */ item: InventoryRecord; listing?: undefined }
  | { item?: undefined /** One that waits for approval. */; listing: PublishedListing }

/** How a home stands on the marketplace, with the decision that is due. */
export function PublicationReview({
  item,
  listing = item?.publishedListing ?? undefined,
}: PublicationReviewProps) {
  return listing ? <ReviewCard recordId={item?.id} listing={listing} /> : null
}

function ReviewCard({ recordId, listing }: { recordId?: string; listing: PublishedListing }) {
  const { user } = useAuth()
  const withdraw = useWithdrawPublication()
  const review = useReviewPublication(listing)
  const { status, reviewRequiredRole, rejectionReason } = listing
  const isPending = status === 'PENDING_REVIEW'
  const decides = isPending && user?.role === 'BROKER_ADMIN' && reviewRequiredRole === 'BROKER_ADMIN'
  const busy = withdraw.isPending || review.isPending
  const error = withdraw.error ?? review.error
  const clear = () => {
    withdraw.reset()
    review.reset()
  }
  return (
    <Card style={styles.card}>
      <CardTitle
        icon="globe"
        tint={TINTS[status] ?? 'muted'}
        title={`Publication · ${status}`}
        text={
          reviewRequiredRole
            ? `Awaiting ${reviewRequiredRole === 'BROKER_ADMIN' ? 'Broker Admin' : 'Super Admin'}`
            : null
        }
      />
      {rejectionReason ? <Txt color="danger">{written(rejectionReason)}</Txt> : null}
      {decides ? (
        <Decision
          listing={listing}
          busy={busy}
          onDecide={(action, reason) => {
            clear()
            review.mutate({ action, reason }, { onSuccess: () => reasons.delete(listing.id) })
          }}
        />
      ) : recordId ? null : (
        <Txt v="title">{written(listing.title)}</Txt>
      )}
      {recordId && (isPending || status === 'ACTIVE') ? (
        <Button
          variant="secondary"
          title="Withdraw publication"
          loading={busy}
          onPress={() => {
            clear()
            withdraw.mutate(recordId)
          }}
        />
      ) : null}
      {error ? (
        <Txt v="small" color="danger" accessibilityRole="alert">
          {errorMessage(error)}
        </Txt>
      ) : null}
    </Card>
  )
}

const TINTS: Record<string, 'success' | 'warning' | 'danger'> = {
  ACTIVE: 'success',
  PENDING_REVIEW: 'warning',
  REJECTED: 'danger',
  BLOCKED: 'danger',
}

/** What was written for a listing, which a long list draws anew whenever it comes into sight. */
const reasons = new Map<string, string>()
registerSessionReset(() => reasons.clear())

type DecisionProps = {
  listing: PublishedListing
  busy: boolean
  onDecide: (action: 'approve' | 'reject', reason: string) => void
}

function Decision({ listing, busy, onDecide }: DecisionProps) {
  const preview = usePublicationPreview(listing)
  const [reason, setReason] = useState(reasons.get(listing.id) ?? '')
  const { title = listing.title, media, contactName, contactPhone, ...shown } = preview.data ?? {}
  const contact = [contactName, formatPhone(contactPhone)].filter(Boolean).join(' ')
  return (
    <View style={styles.card}>
      <PublicListing
        {...shown}
        title={title}
        contact={contact && `Public contact: ${contact}`}
        photos={media?.map(({ url }) => url) ?? []}
      />
      <QueryState query={preview} loading={<Placeholder h={120} />} />
      <Input
        label="Rejection reason"
        multiline
        maxLength={500}
        value={reason}
        onChangeText={(text) => {
          reasons.set(listing.id, text)
          setReason(text)
        }}
      />
      <Row wrap>
        <Button
          title="Approve and publish"
          disabled={!preview.data}
          loading={busy}
          onPress={() => onDecide('approve', reason)}
          style={styles.fill}
        />
        <Button
          variant="secondary"
          title="Reject with reason"
          disabled={!reason.trim()}
          loading={busy}
          onPress={() => onDecide('reject', reason)}
          style={styles.fill}
        />
      </Row>
    </View>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 }, fill: { flexGrow: 1 } })
