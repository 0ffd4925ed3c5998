import { Button, Input, Sheet, useTyped } from '@/ui'
import { type PropertyOwner, useEditOwner } from './queries'

export function EditOwnerSheet({ owner, onClose }: { owner: PropertyOwner; onClose: () => void }) {
  const [{ name, phone, email, notes }, change] = useTyped({
    name: owner.name,
    phone: owner.phone,
    email: owner.email ?? '',
    notes: owner.notes ?? '',
  })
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
      <Input label="Name" value={name} onChangeText={(typed) => change({ name: typed })} />
      <Input
        label="Mobile"
        keyboardType="phone-pad"
        value={phone}
        onChangeText={(typed) => change({ phone: typed })}
      />
      <Input
        label="Email"
        keyboardType="email-address"
        autoCapitalize="none"
        value={email}
        onChangeText={(typed) => change({ email: typed })}
      />
      <Input label="Notes" multiline value={notes} onChangeText={(typed) => change({ notes: typed })} />
    </Sheet>
  )
}
