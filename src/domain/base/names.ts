import { normalizeText } from './platformText'
import type { Own } from './translator'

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

/** "Arjun" of "Arjun Mehra". */
export const firstName = (name?: string | null): Own => name?.trim().split(/\s/, 1)[0] ?? ''
