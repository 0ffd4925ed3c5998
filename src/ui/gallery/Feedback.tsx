import { useState } from 'react'
import { pickDate, pickTime } from '@/device/dateTimePicker'
import { showDialog } from '@/device/dialog'
import { ApiError } from '@/session/client'
import { Button, ErrorView, InlineLoader, Input, LoadingArtwork, Row, Sheet, Txt, toast } from '..'
import { Specimen } from './Specimen'

export function Feedback() {
  const [isSheetOpen, setIsSheetOpen] = useState(false)
  const [date, setDate] = useState<Date>()
  const keepDate = (picked: Date | null) => picked && setDate(picked)
  return (
    <>
      <Specimen name="Toasts" row>
        <Button
          size="sm"
          variant="secondary"
          title="Success"
          onPress={() => toast.success('Property saved')}
        />
        <Button
          size="sm"
          variant="secondary"
          title="Info"
          onPress={() => toast.info('Ask your Broker Admin for permission to use this action.')}
        />
        <Button
          size="sm"
          variant="secondary"
          title="Error"
          onPress={() =>
            toast.error('3 photos could not be sent', {
              label: 'Retry',
              onPress: () => toast.success('Sent'),
            })
          }
        />
      </Specimen>
      <Specimen name="Dialogs and pickers" row>
        <Button
          size="sm"
          variant="secondary"
          title="Confirm"
          onPress={() =>
            showDialog('Delete this draft?', 'Its photos are removed from this phone too.', [
              { text: 'Keep', style: 'cancel' },
              { text: 'Delete', style: 'destructive' },
            ])
          }
        />
        <Button
          size="sm"
          variant="secondary"
          title="Date"
          onPress={() => void pickDate(date).then(keepDate)}
        />
        <Button
          size="sm"
          variant="secondary"
          title="Time"
          onPress={() => void pickTime(date).then(keepDate)}
        />
        {date ? <Txt color="muted">{date.toLocaleString('en-IN')}</Txt> : null}
      </Specimen>
      <Specimen name="Sheet">
        <Button size="sm" variant="secondary" title="Open sheet" onPress={() => setIsSheetOpen(true)} />
        <Sheet
          open={isSheetOpen}
          onClose={() => setIsSheetOpen(false)}
          title="Log a call"
          footer={<Button full title="Save call" onPress={() => setIsSheetOpen(false)} />}
        >
          <Txt color="muted">What came of it? The lead's next follow-up moves with your answer.</Txt>
          <Input label="Spoke to" defaultValue="Priya Sharma" />
          <Input label="Notes" multiline placeholder="What did they say?" />
        </Sheet>
      </Specimen>
      <Specimen name="Loaders">
        <Row gap={24}>
          <InlineLoader />
          <InlineLoader size={37} />
          <InlineLoader size={64} />
        </Row>
        <LoadingArtwork h={140} />
      </Specimen>
      <Specimen name="ErrorView">
        <ErrorView error={new Error('No connection')} onRetry={() => {}} />
        <ErrorView error={notConfigured} onRetry={() => {}} />
      </Specimen>
    </>
  )
}

const notConfigured = new ApiError(503, {
  statusCode: 503,
  code: 'INTEGRATION_NOT_CONFIGURED',
  message: 'WhatsApp is not connected yet',
  integration: { key: 'whatsapp', name: 'WhatsApp', scope: 'organization' },
} as ConstructorParameters<typeof ApiError>[1])
