import type { PropertyDetails } from '@/domain'
import { type FormFields, useField, useIsFormLocked } from '@/drafts/fields'
import { ChoiceField, PropertyDateField } from '@/ui'
import type { AsTyped } from '../propertyValues'

type DetailProps = {
  details: FormFields<AsTyped<PropertyDetails>>
  name: keyof PropertyDetails
  label: string
}

/** A date among a property's details. */
export function DayDetail({ details, name, label }: DetailProps) {
  const day = useField(details, name)
  return (
    <PropertyDateField
      label={label}
      value={day ? String(day) : null}
      disabled={useIsFormLocked(details)}
      onChange={(picked) => details.change({ [name]: picked })}
    />
  )
}

const ANSWERS = ['true', 'false'] as const

function toAnswer(value: unknown) {
  if (value == null) return null
  return value ? 'true' : 'false'
}

/** A yes-or-no detail. It is null while unknown. */
export function YesNoDetail({
  details,
  name,
  label,
  yes = 'Yes',
  no = 'No',
}: DetailProps & { yes?: string; no?: string }) {
  const value = useField(details, name)
  const locked = useIsFormLocked(details)
  return (
    <ChoiceField
      label={label}
      access={!locked}
      choices={ANSWERS}
      labels={{ true: yes, false: no }}
      value={toAnswer(value)}
      onChange={(answer) => details.change({ [name]: answer === null ? null : answer === 'true' })}
    />
  )
}
