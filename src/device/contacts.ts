import { Contact, ContactField, getPermissionsAsync, requestPermissionsAsync } from 'expo-contacts'

export interface PhoneBookEntry {
  name: string | null
  phones: string[]
  emails: string[]
}

/** Asks where it was not asked before. */
export async function mayReadContacts(): Promise<boolean> {
  const { granted } = await requestPermissionsAsync()
  return granted
}

/** Whether the phone book is open to the app, without asking for it. */
export async function canReadContacts(): Promise<boolean> {
  const { granted } = await getPermissionsAsync()
  return granted
}

const FIELDS = [ContactField.FULL_NAME, ContactField.PHONES, ContactField.EMAILS] as const

const texts = (values: (string | null | undefined)[]) => values.filter((value): value is string => !!value)

/** Up to `limit` people of the phone book from `offset` on; a full page means that more may follow. */
export async function readContacts(offset: number, limit: number): Promise<PhoneBookEntry[]> {
  const found = await Contact.getAllDetails(FIELDS, { limit, offset })
  return found.map(({ fullName, phones, emails }) => ({
    name: fullName || null,
    phones: texts((phones ?? []).map(({ number }) => number)),
    emails: texts((emails ?? []).map(({ address }) => address)),
  }))
}
