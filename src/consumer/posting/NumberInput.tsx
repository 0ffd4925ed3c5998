import { useField } from '@/drafts/fields'
import { TO_THE_NEXT } from '@/drafts/formParts'
import { Input, type InputProps } from '@/ui'
import { type NumberField, type PostForm, typedNumber } from './postForm'

type NumberInputProps = Pick<InputProps, 'label' | 'hint'> & { form: PostForm; name: NumberField }

/** Takes digits and one point, and leaves them as they are typed. */
export function NumberInput({ form, name, ...input }: NumberInputProps) {
  const value = useField(form, name)
  return (
    <Input
      {...TO_THE_NEXT}
      {...input}
      keyboardType="numeric"
      // A home that costs nothing has no price yet.
      value={name === 'price' && !Number(value) ? '' : value}
      onChangeText={(text) => form.change({ [name]: typedNumber(text) })}
    />
  )
}
