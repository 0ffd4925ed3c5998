import { useState } from 'react'
import { Button, Input, Sheet } from '@/ui'
import { type PropertyOwner, useEditOwner } from './queries'

export function EditOwnerSheet({ owner, onClose }: { owner: PropertyOwner; onClose: () => void }) {
  const [name, setName] = useState(owner.name)
  const [phone, setPhone] = useState(owner.phone)
  const [email, setEmail] = useState(owner.email ?? '')
  const [notes, setNotes] = useState(owner.notes ?? '')
  const { mutate, isPending } = useEditOwner(owner.id)
  const save = () =>
    mutate({ name, phone, email: email || null, notes: notes || null }, { onSuccess: onClose })
  return (
    <Sheet
      open
      onClose={onClose}
      title="Edit owner"
      footer={
        <Button
          full
          title="Save"
          disabled={!name.trim() || !phone.trim()}
          loading={isPending}
          onPress={save}
        />
      }
    >
      <Input label="Name" value={name} onChangeText={setName} />
      <Input label="Mobile" keyboardType="phone-pad" value={phone} onChangeText={setPhone} />
      <Input
        label="Email"
        keyboardType="email-address"
        autoCapitalize="none"
        value={email}
        onChangeText={setEmail}
      />
      <Input label="Notes" multiline value={notes} onChangeText={setNotes} />
    </Sheet>
  )
}
