import { useState } from 'react'
import { useAuth } from '@/session/auth'
import { Button, Chip, Fields, Input, Row, Sheet } from '@/ui'
import { useSendEnquiry } from '../contactQueries'
import type { PropertyListing } from './queries'

type EnquirySheetProps = { l: PropertyListing; open: boolean; onClose: () => void }

/** A message to the lister that needs no account; what was typed stays for the next opening. */
export function EnquirySheet({ l, open, onClose }: EnquirySheetProps) {
  const { user } = useAuth()
  const [name, setName] = useState(user?.name ?? '')
  const [phone, setPhone] = useState(user?.phone ?? '')
  const [email, setEmail] = useState(user?.email ?? '')
  const [message, setMessage] = useState(`Hi, I'm interested in ${l.title}.`)
  const [wantsVisit, setWantsVisit] = useState(false)
  const { mutate, isPending } = useSendEnquiry('Enquiry भेज दी गई — जल्द ही call/WhatsApp आएगा ✅')
  const send = () =>
    mutate(
      { listingId: l.id, name, phone, email, message, wantsVisit, source: 'APP' },
      { onSuccess: onClose },
    )
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title="Enquiry भेजें"
      footer={
        <Button
          full
          size="lg"
          title="भेजें"
          disabled={name.length < 2 || phone.length < 10}
          loading={isPending}
          onPress={send}
        />
      }
    >
      <Fields>
        <Input label="नाम" autoComplete="name" value={name} onChangeText={setName} />
        <Input
          label="Mobile"
          keyboardType="phone-pad"
          autoComplete="tel"
          value={phone}
          onChangeText={setPhone}
        />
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
      </Fields>
    </Sheet>
  )
}
