import { Button, Input, PropertyDateField, Sheet, useTyped } from '@/ui'
import { type BrokerInvoice, useEditInvoice } from './queries'

export function EditInvoiceSheet({ invoice, onClose }: { invoice: BrokerInvoice; onClose: () => void }) {
  const [{ dueDate, notes }, change] = useTyped({
    dueDate: invoice.dueDate?.slice(0, 10) ?? '',
    notes: invoice.notes ?? '',
  })
  const { mutate, isPending } = useEditInvoice(invoice.id)
  return (
    <Sheet open onClose={onClose} title={`Edit invoice ${invoice.number}`}>
      <PropertyDateField
        label="Due date"
        value={dueDate}
        onChange={(day) => change({ dueDate: day ?? '' })}
      />
      <Input
        label="Notes"
        multiline
        maxLength={1000}
        value={notes}
        onChangeText={(typed) => change({ notes: typed })}
      />
      <Button
        title="Save"
        loading={isPending}
        onPress={() => mutate({ dueDate, notes }, { onSuccess: onClose })}
      />
    </Sheet>
  )
}
