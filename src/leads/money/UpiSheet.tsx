import { Button, Input, Sheet, useTyped } from '@/ui'
import { type PaymentSettings, useSavePaymentSettings } from './queries'

type UpiSheetProps = { settings: PaymentSettings; open: boolean; onClose: () => void }

const fieldsOf = ({ upiId, upiName }: PaymentSettings) => ({ upiId: upiId ?? '', upiName: upiName ?? '' })

/** Where clients pay to. What was typed waits for the next opening. */
export function UpiSheet({ settings, open, onClose }: UpiSheetProps) {
  const [fields, change] = useTyped(fieldsOf(settings))
  const { mutate, isPending } = useSavePaymentSettings()
  return (
    <Sheet open={open} onClose={onClose} title="UPI settings">
      <Input
        label="UPI ID"
        hint="जैसे sharmaproperties@okaxis"
        autoCapitalize="none"
        autoCorrect={false}
        value={fields.upiId}
        onChangeText={(upiId) => change({ upiId: upiId.trim() })}
      />
      <Input
        label="UPI पर दिखने वाला नाम"
        value={fields.upiName}
        onChangeText={(upiName) => change({ upiName })}
      />
      <Button title="Save" loading={isPending} onPress={() => mutate(fields, { onSuccess: onClose })} />
    </Sheet>
  )
}
