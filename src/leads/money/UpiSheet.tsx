import { useState } from 'react'
import { Button, Input, Sheet } from '@/ui'
import { type PaymentSettings, useSavePaymentSettings } from './queries'

type UpiSheetProps = { settings: PaymentSettings; open: boolean; onClose: () => void }

const fieldsOf = ({ upiId, upiName }: PaymentSettings) => ({ upiId: upiId ?? '', upiName: upiName ?? '' })

/** Where clients pay to. What was typed waits for the next opening, until the server tells something new. */
export function UpiSheet({ settings, open, onClose }: UpiSheetProps) {
  const [known, setKnown] = useState(settings)
  const [fields, setFields] = useState(() => fieldsOf(settings))
  if (known !== settings) {
    setKnown(settings)
    setFields(fieldsOf(settings))
  }
  const { mutate, isPending } = useSavePaymentSettings()
  return (
    <Sheet open={open} onClose={onClose} title="UPI settings">
      <Input
        label="UPI ID"
        hint="जैसे sharmaproperties@okaxis"
        autoCapitalize="none"
        autoCorrect={false}
        value={fields.upiId}
        onChangeText={(upiId) => setFields({ ...fields, upiId: upiId.trim() })}
      />
      <Input
        label="UPI पर दिखने वाला नाम"
        value={fields.upiName}
        onChangeText={(upiName) => setFields({ ...fields, upiName })}
      />
      <Button title="Save" loading={isPending} onPress={() => mutate(fields, { onSuccess: onClose })} />
    </Sheet>
  )
}
