import { useState } from 'react'
import { openLeadInbox } from '@/drafts/inboxDrafts'
import { usePropertyGallery } from '@/inventory/queries'
import { Button, ErrorView, Sheet, Txt } from '@/ui'
import { messageWithGallery } from './photoRules'

type SharePhotosSheetProps = {
  open: boolean
  onClose: () => void
  leadId: string
  propertyId: string
  /** What the client may read of the property. */
  caption: string
}

/** A message with a link to the photos. */
export function SharePhotosSheet({ open, onClose, leadId, propertyId, caption }: SharePhotosSheetProps) {
  const gallery = usePropertyGallery(propertyId)
  const [handing, setHanding] = useState(false)
  const { text, problem } = messageWithGallery(caption, gallery.data?.url)

  async function openInbox() {
    setHanding(true)
    await openLeadInbox(leadId, text)
    setHanding(false)
    onClose()
  }
  return (
    <Sheet
      open={open}
      onClose={() => {
        if (!handing) onClose()
      }}
      title="Share property photos"
    >
      {gallery.error ? <ErrorView error={gallery.error} onRetry={() => void gallery.refetch()} /> : null}
      {problem ? (
        <Txt v="small" color="danger" accessibilityRole="alert">
          {problem}
        </Txt>
      ) : null}
      <Button
        title="Share details and gallery link"
        variant="whatsapp"
        icon="message-circle"
        loading={handing}
        disabled={!gallery.data || !!problem}
        onPress={() => void openInbox()}
      />
      <Txt v="caption" color="muted">
        Review the WhatsApp message in Inbox before sending.
      </Txt>
    </Sheet>
  )
}
