import { useState } from 'react'
import { Button, Input } from '@/ui'
import { type Deal, useEditDeal } from './queries'

export function EditDeal({ deal, onDone }: { deal: Deal; onDone: () => void }) {
  const [title, setTitle] = useState(deal.title)
  const [notes, setNotes] = useState(deal.notes ?? '')
  const { mutate, isPending } = useEditDeal(deal.id)
  return (
    <>
      <Input label="Deal title" maxLength={140} value={title} onChangeText={setTitle} />
      <Input label="Notes" multiline maxLength={2000} value={notes} onChangeText={setNotes} />
      <Button
        title="Save"
        disabled={title.trim().length < 2}
        loading={isPending}
        onPress={() => mutate({ title, notes }, { onSuccess: onDone })}
      />
    </>
  )
}
