import { StyleSheet } from 'react-native'
import { hasDelegatedAccess } from '@/domain'
import { alert } from '@/i18n/runtime'
import { useAuth } from '@/session/auth'
import { Button, Card, CardTitle, Placeholder, QueryState, Txt } from '@/ui'
import { useFirmWorkflow } from './queries'

/**
 * Two settings of the firm. Free-only: it sends only messages for which providers charge nothing. Owner updates: owners'
 * changes to their properties are applied automatically, or only once accepted.
 */
export function FirmWorkflowSettings() {
  const { query, change } = useFirmWorkflow()
  const { data: workflow } = query
  const { user } = useAuth()
  const buttonProps = {
    full: true,
    size: 'sm',
    variant: 'secondary',
    access: hasDelegatedAccess(user, 'inbox', 'edit'),
    disabled: change.isPending,
  } as const

  const confirmCharges = () =>
    alert('Turn off Free-only?', 'Your providers may charge for customer messages.', [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Allow provider charges',
        onPress: () => change.mutate({ freeOnly: false, confirmCharges: true }),
      },
    ])

  return (
    <>
      <QueryState query={query} loading={<Placeholder height={238} />} />
      {workflow ? (
        <Card style={styles.card}>
          <CardTitle title="Messaging & Owner" />
          <Txt v="caption" color="muted">
            Free-only applies to firm messages, campaigns and automations. WhatsApp and SMS API sends require
            verified zero cost.
          </Txt>
          <Button
            {...buttonProps}
            icon={workflow.freeOnly ? 'shield-check' : 'shield'}
            title={workflow.freeOnly ? 'Free-only messaging is on' : 'Turn on Free-only messaging'}
            onPress={workflow.freeOnly ? confirmCharges : () => change.mutate({ freeOnly: true })}
          />
          <Txt v="caption" color="muted" style={styles.secondText}>
            Auto applies eligible updates to existing linked properties. New Owner properties require
            acceptance.
          </Txt>
          <Button
            {...buttonProps}
            icon={workflow.ownerAuto ? 'refresh-cw' : 'hand'}
            title={workflow.ownerAuto ? 'Owner updates · Auto' : 'Owner updates · Manual'}
            onPress={() => change.mutate({ ownerAuto: !workflow.ownerAuto })}
          />
        </Card>
      ) : null}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  secondText: { marginTop: 6 },
})
