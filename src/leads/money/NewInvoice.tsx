import { StyleSheet } from 'react-native'
import { KeptFormNote } from '@/drafts/formParts'
import { useKeptForm } from '@/drafts/useKeptForm'
import { BrokerScreen, Button, Card, Chip, goBack, Input, Row, ScrollView } from '@/ui'
import { typedRupees } from './moneyRules'
import { useCreateInvoice } from './queries'

const EMPTY = { clientName: '', clientPhone: '', description: 'Brokerage', amount: '', withGst: false }

export function NewInvoice() {
  const kept = useKeptForm('new-invoice', EMPTY)
  const { clientName, clientPhone, description, amount, withGst } = kept.values
  const { mutate, isPending } = useCreateInvoice(kept.forget)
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
          <KeptFormNote form={kept} />
          <Input
            label="Client का नाम"
            value={clientName}
            onChangeText={(text) => kept.change({ clientName: text })}
          />
          <Input
            label="Client mobile"
            keyboardType="phone-pad"
            value={clientPhone}
            onChangeText={(text) => kept.change({ clientPhone: text })}
          />
          <Input
            label="Description"
            value={description}
            onChangeText={(text) => kept.change({ description: text })}
          />
          <Input
            label="Amount (₹)"
            keyboardType="number-pad"
            value={amount}
            onChangeText={(text) => kept.change({ amount: typedRupees(text) })}
          />
          <Row>
            <Chip label="GST 18%" active={withGst} onPress={() => kept.change({ withGst: !withGst })} />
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
