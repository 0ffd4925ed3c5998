import { StyleSheet, View } from 'react-native'
import { hasDelegatedAccess, untranslated } from '@/domain'
import { alert } from '@/i18n/runtime'
import { useAuth } from '@/session/auth'
import { Button, Card, CardTitle, Row, Txt, useTheme } from '@/ui'
import type { BroadcastSummary } from '../records'
import { BillingButton } from './BillingButton'
import { deliveryText } from './broadcastRules'
import { type OperationRunner, retryBilling } from './queries'

type HistoryTabProps = { broadcasts: BroadcastSummary[]; runner: OperationRunner }

/** The firm's broadcasts with their delivery status. Messages that failed for lack of payment can be sent again. */
export function HistoryTab({ broadcasts, runner }: HistoryTabProps) {
  const { c } = useTheme()
  const { user } = useAuth()
  const maySend = hasDelegatedAccess(user, 'inbox', 'view', 'send')

  const retryUnpaid = (id: string, count: number) =>
    alert(
      'Retry WhatsApp broadcast',
      count === 1
        ? 'Retry 1 billing failure using the original Meta charge approval.'
        : `Retry ${count} billing failures using the original Meta charge approval.`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Confirm retry', onPress: () => runner.run(retryBilling(id)) },
      ],
    )

  return (
    <Card style={styles.card}>
      <CardTitle title="Delivery history" />
      {broadcasts.length ? null : <Txt color="muted">No broadcasts queued.</Txt>}
      {broadcasts.map(({ id, name, counts }) => {
        const unpaidCount = counts.BILLING_ACTION_NEEDED ?? 0
        return (
          <View key={id} style={[styles.broadcast, { borderColor: c.line }]}>
            <Txt v="title">{untranslated(name)}</Txt>
            <Txt v="small" color="muted">
              {deliveryText(counts)}
            </Txt>
            {maySend && unpaidCount > 0 ? (
              <Row wrap style={styles.actions}>
                <BillingButton />
                <Button
                  title="Retry after payment setup"
                  size="sm"
                  disabled={runner.busy}
                  onPress={() => retryUnpaid(id, unpaidCount)}
                />
              </Row>
            ) : null}
          </View>
        )
      })}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  broadcast: { gap: 3, paddingTop: 12, borderTopWidth: 1 },
  actions: { marginTop: 8 },
})
