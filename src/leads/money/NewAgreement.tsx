import { StyleSheet } from 'react-native'
import { KeptFormNote } from '@/drafts/formParts'
import { useKeptForm } from '@/drafts/useKeptForm'
import { BrokerScreen, Button, Card, goBack, Input, ScrollView, showError } from '@/ui'
import { typedRupees } from './moneyRules'
import { openAgreement, useCreateAgreement } from './queries'

const EMPTY = { landlordName: '', tenantName: '', propertyAddress: '', rent: '', deposit: '', startDate: '' }

/** A new agreement from the standard template; it opens as a PDF once the form has closed. */
export function NewAgreement() {
  const kept = useKeptForm('new-agreement', EMPTY)
  const { values: form } = kept
  const { mutate, isPending } = useCreateAgreement(kept.forget)
  const { landlordName, tenantName, propertyAddress, rent, startDate } = form
  const isComplete =
    landlordName.trim() &&
    tenantName.trim() &&
    propertyAddress.trim() &&
    rent &&
    /^\d{4}-\d{2}-\d{2}$/.test(startDate)
  const create = () =>
    mutate(
      { ...form, rent: Number(rent), deposit: Number(form.deposit) },
      {
        onSuccess: ({ id }) => {
          goBack('/agreements')
          void openAgreement(id).catch(showError)
        },
      },
    )
  const field = (name: keyof typeof EMPTY, read = (text: string) => text) => ({
    value: form[name],
    onChangeText: (text: string) => kept.change({ [name]: read(text) }),
  })
  return (
    <BrokerScreen back title="Rent agreement (11 महीने)">
      <ScrollView contentContainerStyle={styles.page}>
        <Card style={styles.form}>
          <KeptFormNote form={kept} />
          <Input label="Owner का नाम" {...field('landlordName')} />
          <Input label="Tenant का नाम" {...field('tenantName')} />
          <Input label="Property का पूरा पता" multiline {...field('propertyAddress')} />
          <Input label="Rent (₹/month)" keyboardType="number-pad" {...field('rent', typedRupees)} />
          <Input label="Security deposit (₹)" keyboardType="number-pad" {...field('deposit', typedRupees)} />
          <Input
            label="Start date (YYYY-MM-DD)"
            placeholder="2026-11-01"
            keyboardType="numbers-and-punctuation"
            {...field('startDate')}
          />
          <Button size="lg" title="PDF बनाएँ" disabled={!isComplete} loading={isPending} onPress={create} />
        </Card>
      </ScrollView>
    </BrokerScreen>
  )
}

const styles = StyleSheet.create({ page: { padding: 16 }, form: { gap: 16 } })
