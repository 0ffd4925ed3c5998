import { encodeUrlText, type InventoryContact, type InventoryRecord } from '@/domain'

type People = Pick<InventoryRecord, 'ownerName' | 'ownerPhone'> & { contacts?: InventoryContact[] | null }

/** Whom to call about a record. Some have their owner's phone beside the contacts only. */
export function recordContacts({ contacts, ownerName, ownerPhone }: People): InventoryContact[] {
  const known = contacts ?? []
  if (!ownerPhone || known.some(({ phone }) => phone)) return known
  return [...known, { name: ownerName ?? null, phone: ownerPhone, role: 'OWNER' }]
}

export const recordPhone = (record: People) => recordContacts(record).find(({ phone }) => phone)?.phone

/** WhatsApp's digits for a stored phone: those of another country stay, all others are Indian numbers. */
export function whatsAppDigits(phone?: string | null): string | undefined {
  const typed = (phone ?? '').replace(/[^\d+]/g, '')
  const digits = typed.replaceAll('+', '')
  if (!digits) return undefined
  return /^\+(?!91)/.test(typed) ? digits : `91${digits.slice(-10)}`
}

export const whatsAppChat = (digits: string, text?: string): string =>
  `https://wa.me/${digits}${text ? `?text=${encodeUrlText(text)}` : ''}`
