import { type ReactNode, useState } from 'react'
import type { EnquiryInput } from '@/domain'
import { useAuth } from '@/session/auth'
import { Button, Fields, Input, Sheet } from '@/ui'
import { useSendEnquiry } from './contactQueries'

type ContactSheetProps = {
  title: string
  open: boolean
  onClose: () => void
  /** What is asked, and about what. */
  enquiry: Omit<EnquiryInput, 'name' | 'phone' | 'source'>
  success: string
  onSent?: () => void
  /** Further fields. */
  children?: ReactNode
}

/** An enquiry that needs no account; what was typed stays for the next opening. */
export function ContactSheet({
  title,
  open,
  onClose,
  enquiry,
  success,
  onSent,
  children,
}: ContactSheetProps) {
  const { user } = useAuth()
  const [name, setName] = useState(user?.name ?? '')
  const [phone, setPhone] = useState(user?.phone ?? '')
  const { mutate, isPending } = useSendEnquiry(success)
  const send = () =>
    mutate(
      { ...enquiry, name, phone, source: 'APP' },
      {
        onSuccess: () => {
          onClose()
          onSent?.()
        },
      },
    )
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={title}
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
        {children}
      </Fields>
    </Sheet>
  )
}
