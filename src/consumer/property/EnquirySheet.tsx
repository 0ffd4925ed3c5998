import { useState } from 'react'
import { useAuth } from '@/session/auth'
import { Chip, Input, Row } from '@/ui'
import { ContactSheet } from '../ContactSheet'
import type { PropertyListing } from './queries'

type EnquirySheetProps = { l: PropertyListing; open: boolean; onClose: () => void }

/** A message to the lister. */
export function EnquirySheet({ l, open, onClose }: EnquirySheetProps) {
  const { user } = useAuth()
  const [email, setEmail] = useState(user?.email ?? '')
  const [message, setMessage] = useState(`Hi, I'm interested in ${l.title}.`)
  const [wantsVisit, setWantsVisit] = useState(false)
  return (
    <ContactSheet
      open={open}
      onClose={onClose}
      title="Enquiry भेजें"
      enquiry={{ listingId: l.id, email, message, wantsVisit }}
      success="Enquiry भेज दी गई — जल्द ही call/WhatsApp आएगा ✅"
    >
      <Input
        label="Email (optional)"
        keyboardType="email-address"
        autoCapitalize="none"
        autoComplete="email"
        value={email}
        onChangeText={setEmail}
      />
      <Input label="Message" multiline value={message} onChangeText={setMessage} />
      <Row>
        <Chip label="🗓 Site visit चाहिए" active={wantsVisit} onPress={() => setWantsVisit(!wantsVisit)} />
      </Row>
    </ContactSheet>
  )
}
