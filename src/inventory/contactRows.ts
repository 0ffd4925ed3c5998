import type { InventoryContact } from '@/domain'
import { type FormFields, fieldsAt, useField } from '@/drafts/fields'

/** The people to call about a property, each with their fields, for whatever form holds them. */
export function useContactRows(form: FormFields<{ contacts?: InventoryContact[] | null }>) {
  const contacts = fieldsAt(form, 'contacts')
  const count = useField(contacts, 'length') ?? 0
  return {
    rows: Array.from({ length: count }, (_, index) => ({
      contact: fieldsAt(contacts, index),
      remove: () => form.change(({ contacts: now }) => ({ contacts: now?.filter((_, at) => at !== index) })),
    })),
    add: (blank: InventoryContact) =>
      form.change(({ contacts: now }) => ({ contacts: [...(now ?? []), blank] })),
  }
}
