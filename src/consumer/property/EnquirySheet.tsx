import { useField } from '@/drafts/fields'
import { FormInput } from '@/drafts/formParts'
import { useAuth } from '@/session/auth'
import { Chip, Row } from '@/ui'
import { ContactSheet, useEnquiry } from '../ContactSheet'
import type { PropertyListing } from './queries'

type EnquirySheetProps = { l: PropertyListing; open: boolean; onClose: () => void }

export function EnquirySheet({ l, open, onClose }: EnquirySheetProps) {
  const { user } = useAuth()
  const form = useEnquiry(l.id, {
    listingId: l.id,
    email: user?.email ?? '',
    message: `Hi, I'm interested in ${l.title}.`,
    wantsVisit: false,
  })
  const wantsVisit = useField(form, 'wantsVisit')
  return (
    <ContactSheet
      open={open}
      onClose={onClose}
      title="Enquiry भेजें"
      form={form}
      success="Enquiry भेज दी गई — जल्द ही call/WhatsApp आएगा ✅"
    >
      <FormInput
        form={form}
        name="email"
        label="Email (optional)"
        keyboardType="email-address"
        autoCapitalize="none"
        autoComplete="email"
      />
      <FormInput form={form} name="message" label="Message" multiline />
      <Row>
        <Chip
          label="🗓 Site visit चाहिए"
          active={wantsVisit}
          onPress={() => form.change({ wantsVisit: !wantsVisit })}
        />
      </Row>
    </ContactSheet>
  )
}
