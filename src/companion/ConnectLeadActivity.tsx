import { useState } from 'react'
import { hasDelegatedAccess } from '@/domain'
import { alert } from '@/i18n/runtime'
import { errorMessage } from '@/session/client'
import { type AccountContext, captureAccountContext, useSession } from '@/session/store'
import { Button, Card, Row, Sheet, Txt, toast } from '@/ui'
import { ConnectEventDetails, eventTitle } from './ConnectEventDetails'
import {
  deleteConnectEvent,
  type RecommendedAction,
  retryConnectEvent,
  reviewConnectEvent,
  useConnectEvent,
  useConnectEvents,
} from './queries'

type NativeConnectLeadActivityProps = {
  /** Without one: everything captured that the user may see. */
  leadId?: string
  enabled: boolean
  /** Turns a recommended next step into a form. */
  draftAction?: (action: RecommendedAction) => void
}

/** What the companion app captured, and what the server made of it. */
export function NativeConnectLeadActivity({ leadId, enabled, draftAction }: NativeConnectLeadActivityProps) {
  const user = useSession((state) => state.session?.user)
  const [selected, setSelected] = useState<string | null>(null)
  const [busy, setBusy] = useState(false)
  const list = useConnectEvents(leadId, enabled)
  const detail = useConnectEvent(selected, enabled)
  const events = list.data?.pages.flatMap((page) => page.items) ?? []
  if (!enabled || (leadId && !events.length && !list.hasNextPage)) return null

  async function run(
    action: (id: string, context: AccountContext) => Promise<unknown>,
    context: AccountContext,
  ) {
    if (!selected || busy) return
    setBusy(true)
    try {
      await action(selected, context)
      if (action === deleteConnectEvent) setSelected((now) => (now === selected ? null : now))
      else await detail.refetch()
      await list.refetch()
    } catch (error) {
      toast.error(errorMessage(error))
    }
    setBusy(false)
  }

  function confirmDelete() {
    const context = captureAccountContext()
    alert('Delete this Connect capture?', 'This deletes its recording and transcript.', [
      { text: 'Keep', style: 'cancel' },
      { text: 'Delete', style: 'destructive', onPress: () => run(deleteConnectEvent, context) },
    ])
  }

  const event = detail.data
  const mayEdit = hasDelegatedAccess(user, 'automation', 'view', 'edit')
  const review = (decision: 'REVIEWED' | 'DISMISSED') =>
    run((id, context) => reviewConnectEvent(id, decision, context), captureAccountContext())
  const footer = event ? (
    <Row wrap>
      {event.status === 'REVIEW' && mayEdit ? (
        <>
          <Button title="Mark reviewed" disabled={busy} onPress={() => review('REVIEWED')} />
          <Button
            title="Dismiss suggestion"
            variant="secondary"
            disabled={busy}
            onPress={() => review('DISMISSED')}
          />
        </>
      ) : null}
      {event.status === 'FAILED' && mayEdit ? (
        <Button
          title="Retry analysis"
          variant="secondary"
          disabled={busy}
          onPress={() => run(retryConnectEvent, captureAccountContext())}
        />
      ) : null}
      {user?.role === 'BROKER_ADMIN' ? (
        <Button title="Delete capture" variant="secondary" disabled={busy} onPress={confirmDelete} />
      ) : null}
    </Row>
  ) : null

  return (
    <Card style={{ gap: 10 }}>
      <Txt v="h3">{leadId ? 'Quorvane Connect' : 'Recent Connect activity'}</Txt>
      {list.error ? <Txt color="danger">{errorMessage(list.error)}</Txt> : null}
      {list.data && !events.length ? <Txt color="muted">No captured activity yet.</Txt> : null}
      {events.map((each) => (
        <Button
          key={each.id}
          title={eventTitle(each)}
          size="sm"
          variant="secondary"
          onPress={() => setSelected(each.id)}
        />
      ))}
      {list.hasNextPage ? (
        <Button
          title="Load older captures"
          size="sm"
          variant="secondary"
          loading={list.isFetchingNextPage}
          onPress={() => list.fetchNextPage()}
        />
      ) : null}
      <Sheet
        full
        open={!!selected}
        onClose={() => {
          if (!busy) setSelected(null)
        }}
        title="Connect activity"
        footer={footer}
      >
        {event ? (
          <ConnectEventDetails
            event={event}
            onOpen={setSelected}
            onDraft={
              draftAction &&
              ((action) => {
                setSelected(null)
                draftAction(action)
              })
            }
          />
        ) : detail.error ? (
          <Txt color="danger">{errorMessage(detail.error)}</Txt>
        ) : null}
      </Sheet>
    </Card>
  )
}
