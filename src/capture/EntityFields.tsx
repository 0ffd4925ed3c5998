import type { FormFields } from '@/drafts/fields'
import type { PropertyFields } from '@/inventory/propertyValues'
import { ObservationFields } from './entity/ObservationFields'
import { PropertyEntityFields, type PropertyOptions } from './entity/PropertyEntityFields'
import { RequirementFields } from './entity/RequirementFields'
import type { RequirementValues } from './prepareEntity'

type EntityFieldsProps = PropertyOptions &
  (
    | { requirement: true; form: FormFields<RequirementValues> }
    | {
        requirement?: false
        form: PropertyFields
        /** From a survey, in which agents note houses on the street: shows only what is visible from there. */
        survey?: boolean
      }
  )

/**
 * The form fields of a property or a requirement, either entered by hand or extracted from a message, a photo or a
 * register. A requirement can also be an offer: a home that someone offers to the firm's clients.
 */
export function EntityFields(props: EntityFieldsProps) {
  const { folderMonth, onUploading } = props
  if (props.requirement) return <RequirementFields form={props.form} onUploading={onUploading} />
  if (props.survey) return <ObservationFields form={props.form} />
  return <PropertyEntityFields form={props.form} folderMonth={folderMonth} onUploading={onUploading} />
}
