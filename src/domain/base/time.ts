import { INDIA_OFFSET, inventoryDate, inventoryDateLabel } from '../inventory/inventoryDates'
import { normalizeIndianPhone, phoneForWhatsApp } from './phone'
import { encodeUrlText, normalizeText } from './platformText'

type Instant = string | number | Date

const timeOf = (instant?: Instant | null): number => (instant ? new Date(instant).getTime() : Number.NaN)

/** Each unit holds so many of itself before the next one takes over; a year has twelve months of 30 days. */
const AGES = [
  { unit: 'm', until: 60 },
  { unit: 'h', until: 24 },
  { unit: 'd', until: 30 },
  { unit: 'mo', until: 12 },
]

export function timeAgo(instant?: Instant | null, now: Instant = Date.now()): string {
  const seconds = Math.floor((new Date(now).getTime() - timeOf(instant)) / 1000)
  if (Number.isNaN(seconds)) return '—'
  if (seconds < 60) return 'just now'
  let age = Math.floor(seconds / 60)
  for (const { unit, until } of AGES) {
    if (age < until) return `${age}${unit} ago`
    age = Math.floor(age / until)
  }
  return `${age}y ago`
}

/** 5:07 pm, or 5 Mar · 5:07 pm when that is another day; always India time and English. */
export function conversationMessageTime(instant?: Instant | null, now: Instant = Date.now()): string {
  const time = timeOf(instant)
  if (Number.isNaN(time)) return ''
  const india = new Date(time + INDIA_OFFSET)
  const hour = india.getUTCHours()
  const minute = String(india.getUTCMinutes()).padStart(2, '0')
  const clock = `${hour % 12 || 12}:${minute} ${hour < 12 ? 'am' : 'pm'}`
  const day = inventoryDate(time)
  return day === inventoryDate(new Date(now))
    ? clock
    : `${inventoryDateLabel(day).replace(/ \d+$/, '')} · ${clock}`
}

/** The instant at which an Indian calendar day starts or ends; empty for a text that is no real day. */
export function inventoryDateFilter(day: string, endOfDay = false): string {
  const midnight = /^\d{4}-\d{2}-\d{2}$/.test(day) ? Date.parse(`${day}T00:00:00.000Z`) : Number.NaN
  if (Number.isNaN(midnight) || new Date(midnight).toISOString().slice(0, 10) !== day) return ''
  return new Date(midnight - INDIA_OFFSET + (endOfDay ? 86_399_999 : 0)).toISOString()
}

/** The day that `inventoryDateFilter` made the instant of. */
export function inventoryFilterDay(instant?: string | null): string {
  const time = timeOf(instant)
  return Number.isNaN(time) ? '' : inventoryDate(time)
}

/** A suggested time, as long as it still lies ahead. */
export function futureConnectDate(instant?: Instant | null): Date | null {
  const time = timeOf(instant)
  return time > Date.now() ? new Date(time) : null
}

export function leadDialUrl(phone?: string | null): string | null {
  const number = (phone ?? '').replace(/[\s().-]/g, '')
  return /^\+?[0-9]{7,15}$/.test(number) ? `tel:${normalizeIndianPhone(number) ?? number}` : null
}

export const whatsappLink = (phone?: string | null, message?: string | null): string =>
  `https://wa.me/${phoneForWhatsApp(phone)}${message ? `?text=${encodeUrlText(message)}` : ''}`

export interface ComposerState {
  canSend: boolean
  blocked: boolean
  phone?: string | null
  leadPhone?: string | null
  /** The firm's connection to its WhatsApp provider is up. */
  connected: boolean
  /** The contact wrote lately enough for a free-form answer. */
  windowOpen: boolean
  preferDraft: boolean
}

/** "send" goes through the firm's provider, "draft" is sent by the user from WhatsApp itself. */
export function whatsappComposerMode(state: ComposerState): 'read-only' | 'unavailable' | 'send' | 'draft' {
  if (!state.canSend || state.blocked) return 'read-only'
  const digits = phoneForWhatsApp(state.phone)
  const sameContact = !state.leadPhone || phoneForWhatsApp(state.leadPhone) === digits
  if (!/^[1-9][0-9]{9,14}$/.test(digits) || !sameContact) return 'unavailable'
  return state.connected && state.windowOpen && !state.preferDraft ? 'send' : 'draft'
}

export const videoRoomUrl = (id: string): string =>
  `https://meet.jit.si/Quorvane-${id.replace(/[^A-Za-z0-9]/g, '').slice(0, 24)}`

/** Fills {{name}} and {{lead.name}}. Own keys only: what every object inherits is no data. */
export const renderTemplate = (template: string, data: object): string =>
  template.replace(/\{\{\s*([\w.]+)\s*\}\}/g, (_, path: string) => {
    const value = path
      .split('.')
      .reduce<unknown>(
        (holder, key) =>
          typeof holder === 'object' && holder !== null && Object.hasOwn(holder, key)
            ? (holder as Record<string, unknown>)[key]
            : undefined,
        data,
      )
    return typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '')
  })

export const slugify = (text: string): string =>
  normalizeText(text, 'NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replaceAll('&', ' and ')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 80)

export const initials = (name?: string | null): string =>
  name
    ? name
        .trim()
        .split(/\s+/, 2)
        .map((word) => [...word].slice(0, 1).join('').toUpperCase())
        .join('')
    : '?'

/** How fast a firm usually answers, when that is worth showing. */
export function responseBadge(minutes?: number | null): string | null {
  if (minutes == null || minutes > 60) return null
  return minutes <= 15 ? '15 मिनट में जवाब' : '1 घंटे में जवाब'
}
