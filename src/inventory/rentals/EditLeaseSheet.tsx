import { amountOf } from '@/domain'
import { AmountInput, Button, Fields, Input, orTell, PropertyDateField, Sheet, useTyped } from '@/ui'
import { type Tenancy, useEditTenancy } from './queries'
import { isCompleteLease } from './rentalRules'

const RENT = 'Monthly rent (₹)'

export function EditLeaseSheet({ lease, onClose }: { lease: Tenancy; onClose: () => void }) {
  const [typed, change] = useTyped({
    tenantName: lease.tenantName,
    tenantPhone: lease.tenantPhone ?? '',
    rent: String(lease.rent),
    startDate: lease.startDate.slice(0, 10),
    endDate: lease.endDate.slice(0, 10),
  })
  const { mutate, isPending } = useEditTenancy(lease.id)
  const field = (name: keyof typeof typed) => ({
    value: typed[name],
    onChangeText: (text: string) => change({ [name]: text }),
  })
  const save = () =>
    orTell(() => {
      const rent = amountOf(RENT, typed.rent) ?? lease.rent
      mutate({ ...typed, tenantPhone: typed.tenantPhone || null, rent }, { onSuccess: onClose })
    })
  const day = (name: 'startDate' | 'endDate') => ({
    value: typed[name],
    onChange: (picked: string | null) => change({ [name]: picked ?? '' }),
  })
  return (
    <Sheet
      open
      onClose={onClose}
      title="Edit lease"
      footer={
        <Button full title="Save" disabled={!isCompleteLease(typed)} loading={isPending} onPress={save} />
      }
    >
      <Input label="Tenant name" {...field('tenantName')} />
      <Input label="Mobile" keyboardType="phone-pad" {...field('tenantPhone')} />
      <AmountInput label={RENT} {...field('rent')} />
      <Fields pair>
        <PropertyDateField label="Start date" {...day('startDate')} />
        <PropertyDateField label="End date" {...day('endDate')} />
      </Fields>
    </Sheet>
  )
}
