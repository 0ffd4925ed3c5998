import { type InventoryValues, missingInventoryFolderFields, type PropertyDetails } from '@/domain'
import type { FormFields } from '@/drafts/fields'

/** A record as a form holds it: a number stays the text that was typed until the form is saved. */
export type Typed<T> = {
  [K in keyof T]?: T[K] | (number extends NonNullable<T[K]> ? string : never) | null
}

export type PropertyValues = Typed<Omit<InventoryValues, 'details'>> & {
  details?: Typed<PropertyDetails> | null
}

/** The part of a form that holds a property, or those fields of it that a control shows. */
export type PropertyFields<K extends keyof PropertyValues = keyof PropertyValues> = FormFields<
  Pick<PropertyValues, K>
>

/** What keeps a property out of a month's folder, as the forms call it. */
export const missingFacts = (property: Parameters<typeof missingInventoryFolderFields>[0]): string[] =>
  missingInventoryFolderFields(property).map((label) => (label === 'Transaction' ? 'Purpose' : label))
