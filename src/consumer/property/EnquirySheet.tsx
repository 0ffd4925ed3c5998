import { useField } from '@/drafts/fields'
import { FormInput } from '@/drafts/formParts'
import { useAuth } from '@/session/auth'
import { Chip, Row } from '@/ui'
import { ContactSheet, useEnquiryForm } from '../ContactSheet'
import type { PropertyListing } from './queries'

type EnquirySheetProps = { listing: PropertyListing; open: boolean; onClose: () => void }

/** The form for an enquiry about a listing. */
export function EnquirySheet({ listing, open, onClose }: EnquirySheetProps) {
  const { user } = useAuth()
  const form = useEnquiryForm(listing.id, {
    listingId: listing.id,
    email: user?.email ?? '',
    message: `Hi, I'm interested in ${listing.title}.`,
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
