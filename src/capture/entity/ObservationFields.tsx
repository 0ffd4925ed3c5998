import { StyleSheet } from 'react-native'
import { fieldsAt, useField, useLocked } from '@/drafts/fields'
import { FormChoice, FormInput } from '@/drafts/formParts'
import { DayDetail, YesNoDetail } from '@/inventory/detailFields'
import type { PropertyFields } from '@/inventory/propertyValues'
import { SurveyContactFields } from '@/inventory/SurveyContactFields'
import { Card, Fields } from '@/ui'
import { FURNISHINGS } from './choices'

const FOODS = ['VEGETARIAN_ONLY', 'NO_RESTRICTION'] as const
const OBSERVED = ['UNKNOWN', 'RENTED'] as const

/** What a survey noted of a house. */
export function ObservationFields({ form }: { form: PropertyFields }) {
  const details = fieldsAt(form, 'details')
  return (
    <Card style={styles.card}>
      <DayDetail details={details} name="possessionDate" label="Possession date" />
      <Fields pair>
        <FormInput form={form} name="houseNo" label="House / plot no." />
        <FormInput form={form} name="sector" label="Sector / locality" />
      </Fields>
      <Contacts form={form} />
      <Fields pair>
        <FormInput form={form} name="bhk" label="Number of bedrooms" keyboardType="decimal-pad" />
        <FormInput form={form} name="floor" label="Floor" />
      </Fields>
      <FormChoice form={form} name="furnishing" label="Furnishing" choices={FURNISHINGS} />
      <Fields pair>
        <FormChoice form={details} name="foodPreference" label="Food preference" choices={FOODS} />
        <YesNoDetail
          details={details}
          name="petFriendly"
          label="Pets allowed"
          yes="Allowed"
          no="Not allowed"
        />
      </Fields>
      <FormChoice form={form} name="availability" label="Observed status" choices={OBSERVED} />
    </Card>
  )
}

/** Older records name their owner outside the list. */
function Contacts({ form }: { form: PropertyFields }) {
  const contacts = useField(form, 'contacts')
  const name = useField(form, 'ownerName')
  const phone = useField(form, 'ownerPhone')
  const locked = useLocked(form)
  return (
    <SurveyContactFields
      contacts={contacts ?? (phone ? [{ name, phone, role: 'OWNER' }] : [])}
      disabled={locked}
      onChange={(next) => form.change({ contacts: next as typeof contacts })}
    />
  )
}

const styles = StyleSheet.create({ card: { gap: 16 } })
