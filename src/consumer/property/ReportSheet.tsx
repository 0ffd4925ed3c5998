import { useState } from 'react'
import type { ReportReason } from '@/domain'
import { Button, ChipField, Input, Sheet } from '@/ui'
import { useReportListing } from './queries'

const REASONS: { value: ReportReason; label: string }[] = [
  { value: 'FAKE', label: 'Fake / गलत listing' },
  { value: 'ALREADY_SOLD', label: 'Already sold / rented' },
  { value: 'WRONG_PRICE', label: 'गलत price' },
  { value: 'BROKER_AS_OWNER', label: 'Broker, owner बनकर' },
  { value: 'SPAM', label: 'Spam' },
  { value: 'OTHER', label: 'Other' },
]

type ReportSheetProps = { listingId: string; open: boolean; onClose: () => void }

/** Reports a wrong or fake listing to the platform's staff. */
export function ReportSheet({ listingId, open, onClose }: ReportSheetProps) {
  const [reason, setReason] = useState<ReportReason>('FAKE')
  const [details, setDetails] = useState('')
  const { mutate, isPending } = useReportListing()
  const send = () => mutate({ listingId, reason, details: details || undefined }, { onSuccess: onClose })
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title="Listing report करें"
      footer={<Button full variant="danger" title="Report भेजें" loading={isPending} onPress={send} />}
    >
      <ChipField options={REASONS} chosen={reason} onPress={setReason} />
      <Input
        label="Details (optional)"
        multiline
        maxLength={1000}
        value={details}
        onChangeText={setDetails}
      />
    </Sheet>
  )
}
