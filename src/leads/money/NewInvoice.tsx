import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { BrokerScreen, Button, Card, Chip, goBack, Input, Row, ScrollView } from '@/ui'
import { typedRupees } from './moneyRules'
import { useCreateInvoice } from './queries'

export function NewInvoice() {
  const [clientName, setClientName] = useState('')
  const [clientPhone, setClientPhone] = useState('')
  const [description, setDescription] = useState('Brokerage')
  const [amount, setAmount] = useState('')
  const [withGst, setWithGst] = useState(false)
  const { mutate, isPending } = useCreateInvoice()
  const create = () =>
    mutate(
      {
        clientName,
        clientPhone: clientPhone || undefined,
        items: [{ description, amount: Number(amount) }],
        gstPct: withGst ? 18 : 0,
      },
      { onSuccess: () => goBack('/invoices') },
    )
  return (
    <BrokerScreen back title="New invoice">
      <ScrollView contentContainerStyle={styles.page}>
        <Card style={styles.form}>
          <Input label="Client का नाम" value={clientName} onChangeText={setClientName} />
          <Input
            label="Client mobile"
            keyboardType="phone-pad"
            value={clientPhone}
            onChangeText={setClientPhone}
          />
          <Input label="Description" value={description} onChangeText={setDescription} />
          <Input
            label="Amount (₹)"
            keyboardType="number-pad"
            value={amount}
            onChangeText={(text) => setAmount(typedRupees(text))}
          />
          <Row>
            <Chip label="GST 18%" active={withGst} onPress={() => setWithGst(!withGst)} />
          </Row>
          <Button
            title="Invoice बनाएँ"
            disabled={!clientName.trim() || !amount}
            loading={isPending}
            onPress={create}
          />
        </Card>
      </ScrollView>
    </BrokerScreen>
  )
}

const styles = StyleSheet.create({ page: { padding: 16 }, form: { gap: 16 } })
