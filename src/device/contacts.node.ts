import type { PhoneBookEntry } from './contacts'

export type { PhoneBookEntry } from './contacts'

/** The phone book of the phone under test. */
export const phoneBook = { allows: true, entries: [] as PhoneBookEntry[] }

export const mayReadContacts = async () => phoneBook.allows
export const canReadContacts = async () => phoneBook.allows
export const readContacts = async (offset: number, limit: number) =>
  phoneBook.entries.slice(offset, offset + limit)
