import { Button, Input, useTyped } from '@/ui'
import { type Deal, useEditDeal } from './queries'

export function EditDeal({ deal, onDone }: { deal: Deal; onDone: () => void }) {
  const [{ title, notes }, change] = useTyped({ title: deal.title, notes: deal.notes ?? '' })
  const { mutate, isPending } = useEditDeal(deal.id)
  return (
    <>
      <Input
        label="Deal title"
        maxLength={140}
        value={title}
        onChangeText={(typed) => change({ title: typed })}
      />
      <Input
        label="Notes"
        multiline
        maxLength={2000}
        value={notes}
        onChangeText={(typed) => change({ notes: typed })}
      />
      <Button
        title="Save"
        disabled={title.trim().length < 2}
        loading={isPending}
        onPress={() => mutate({ title, notes }, { onSuccess: onDone })}
      />
    </>
  )
}
