import type { PhoneBookEntry } from './contacts'

// A browser has no phone book to give.
export const mayReadContacts = async () => false
export const canReadContacts = async () => false
export const readContacts = async (): Promise<PhoneBookEntry[]> => []
