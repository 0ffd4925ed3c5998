import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { InventoryRecord, PublishedListing } from '@/domain'
import { useAuth } from '@/session/auth'
import { errorMessage } from '@/session/client'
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
  const { status, reviewRequiredRole, rejectionReason } = listing
  const isPending = status === 'PENDING_REVIEW'
  const decides = isPending && user?.role === 'BROKER_ADMIN' && reviewRequiredRole === 'BROKER_ADMIN'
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
      {rejectionReason ? <Txt color="danger">{rejectionReason}</Txt> : null}
      {decides ? <Decision listing={listing} /> : recordId ? null : <Txt v="title">{listing.title}</Txt>}
      {recordId && (isPending || status === 'ACTIVE') ? (
        <>
          <Button
            variant="secondary"
            title="Withdraw publication"
            loading={withdraw.isPending}
            onPress={() => withdraw.mutate(recordId)}
          />
          <Failure error={withdraw.error} />
        </>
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

function Decision({ listing }: { listing: PublishedListing }) {
  const preview = usePublicationPreview(listing, true)
  const review = useReviewPublication(listing)
  const [reason, setReason] = useState(reasons.get(listing.id) ?? '')
  const { title = listing.title, media, contactName, contactPhone, ...shown } = preview.data ?? {}
  const contact = [contactName, contactPhone].filter(Boolean).join(' ')
  const decide = (action: 'approve' | 'reject') =>
    review.mutate({ action, reason }, { onSuccess: () => reasons.delete(listing.id) })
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
          loading={review.isPending}
          onPress={() => decide('approve')}
          style={styles.fill}
        />
        <Button
          variant="secondary"
          title="Reject with reason"
          disabled={!reason.trim()}
          loading={review.isPending}
          onPress={() => decide('reject')}
          style={styles.fill}
        />
      </Row>
      <Failure error={review.error} />
    </View>
  )
}

const Failure = ({ error }: { error: unknown }) =>
  error ? (
    <Txt v="small" color="danger" accessibilityRole="alert">
      {errorMessage(error)}
    </Txt>
  ) : null

const styles = StyleSheet.create({ card: { gap: 12 }, fill: { flexGrow: 1 } })
