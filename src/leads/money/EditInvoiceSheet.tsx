import { Button, Input, Sheet, useTyped } from '@/ui'
import { isDueDate } from './moneyRules'
import { type BrokerInvoice, useEditInvoice } from './queries'
import { useDayProblem } from './useDayProblem'

export function EditInvoiceSheet({ invoice, onClose }: { invoice: BrokerInvoice; onClose: () => void }) {
  const [{ dueDate, notes }, change] = useTyped({
    dueDate: invoice.dueDate?.slice(0, 10) ?? '',
    notes: invoice.notes ?? '',
  })
  const problem = useDayProblem(dueDate)
  const { mutate, isPending } = useEditInvoice(invoice.id)
  return (
    <Sheet open onClose={onClose} title={`Edit invoice ${invoice.number}`}>
      <Input
        label="Due date"
        placeholder="YYYY-MM-DD"
        maxLength={10}
        keyboardType="numbers-and-punctuation"
        value={dueDate}
        error={problem}
        onChangeText={(typed) => change({ dueDate: typed })}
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
        disabled={!isDueDate(dueDate)}
        loading={isPending}
        onPress={() => mutate({ dueDate, notes }, { onSuccess: onClose })}
      />
    </Sheet>
  )
}
