import { encodeUrlText } from './platformText'
import { withPlainDigits } from './typedAmount'

/** "+" with country code and number, digits only; null when the text holds no usable number. */
export function normalizeIndianPhone(phone?: string | null): string | null {
  const typed = (phone ?? '').replace(/[^0-9+]/g, '')
  // A number typed with its country code belongs to any country, so it is kept as typed.
  if (typed.startsWith('+')) return /^\+[0-9]{10,15}$/.test(typed) ? typed : null
  const national = typed.replace(/^0+/, '').replace(/^91(?=.{10}$)/, '')
  return /^[6-9][0-9]{9}$/.test(national) ? `+91${national}` : null
}

/** A number as people read it everywhere, "+91 98765 43210"; what is no such number stands as it was typed. */
export const formatPhone = (phone?: string | null): string =>
  (normalizeIndianPhone(phone) ?? phone ?? '').replace(/^(\+91)(\d{5})(\d{5})$/, '$1 $2 $3')

/**
 * What a search asks the server for: of a whole number, however it was typed, the digits that every way of writing it
 * has. Words and commas end a number: those of an address, with its PIN code, are several.
 */
export const wordsToFind = (typed: string): string =>
  withPlainDigits(typed)
    .split(/[\p{L},]+/u)
    .map(normalizeIndianPhone)
    .find(Boolean)
    ?.slice(-10) ?? typed

export const digitsOf = (text: string): string => text.replace(/[^0-9]/g, '')

/** The digits that WhatsApp links want, of another country's number without its 00; else they stay as typed. */
export const phoneForWhatsApp = (phone?: string | null): string =>
  digitsOf(normalizeIndianPhone(phone) ?? phone ?? '').replace(/^00/, '')

export function maskPhone(phone?: string | null): string {
  const digits = digitsOf(phone ?? '')
  if (digits.length < 6) return phone ?? ''
  const subscriber = digits.slice(-10)
  return `+${digits.slice(0, -10) || '91'} ${subscriber.slice(0, 2)}XXXXXX${subscriber.slice(-2)}`
}

export function leadDialUrl(phone?: string | null): string | null {
  const number = (phone ?? '').replace(/[\s().-]/g, '')
  return /^\+?[0-9]{7,15}$/.test(number) ? `tel:${normalizeIndianPhone(number) ?? number}` : null
}

export const whatsappLink = (phone?: string | null, message?: string | null): string =>
  `https://wa.me/${phoneForWhatsApp(phone)}${message ? `?text=${encodeUrlText(message)}` : ''}`
