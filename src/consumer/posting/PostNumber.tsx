import { FormAmountInput } from '@/drafts/formParts'
import type { InputProps } from '@/ui'
import { NUMBER_LABELS, type NumberField, type PostForm } from './postForm'

type PostNumberProps = Pick<InputProps, 'label' | 'hint'> & { form: PostForm; name: NumberField }

/** A number field of the posting form, with its usual label unless another one is given. */
export const PostNumber = ({ label, ...input }: PostNumberProps) => (
  <FormAmountInput label={label ?? NUMBER_LABELS[input.name]} {...input} />
)
