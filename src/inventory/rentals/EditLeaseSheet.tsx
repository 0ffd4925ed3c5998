import { Button, Fields, Input, Sheet, useTyped } from '@/ui'
import { type Tenancy, useEditTenancy } from './queries'
import { isCompleteLease } from './rentalRules'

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
    mutate(
      { ...typed, tenantPhone: typed.tenantPhone || null, rent: Number(typed.rent) },
      { onSuccess: onClose },
    )
  const day = { keyboardType: 'numbers-and-punctuation', maxLength: 10 } as const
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
      <Input
        label="Monthly rent (₹)"
        keyboardType="decimal-pad"
        value={typed.rent}
        onChangeText={(text) => field('rent').onChangeText(text.replace(/[^\d.]/g, ''))}
      />
      <Fields pair>
        <Input label="Start date (YYYY-MM-DD)" {...day} {...field('startDate')} />
        <Input label="End date (YYYY-MM-DD)" {...day} {...field('endDate')} />
      </Fields>
    </Sheet>
  )
}
