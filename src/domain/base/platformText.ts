/**
 * Text services that engines offer to different degrees. Everything in the domain goes through here, so a gap of
 * the phone's engine is closed in one place.
 */

/** The parsed address, or null. `URL.parse` is missing on the phone and `new URL` throws. */
export function parseUrl(text: string, base?: string): URL | null {
  try {
    return new URL(text, base)
  } catch {
    return null
  }
}

/** The address when it is that of a web page: no script, no other app, no file. */
export function webPageUrl(text?: string | null): string | null {
  const url = text ? parseUrl(text) : null
  return url && /^https?:$/.test(url.protocol) ? url.href : null
}

export type NormalForm = 'NFC' | 'NFD' | 'NFKC' | 'NFKD'

export const normalizeText = (text: string, form: NormalForm): string => text.normalize(form)

/** 12,34,567.5: the last three digits, then pairs. Written out, because not every engine knows en-IN. */
export function formatIndianNumber(value: number, maximumDecimals = 3): string {
  if (!Number.isFinite(value)) return String(value)
  const [whole = '', decimals = ''] = Math.abs(value).toFixed(maximumDecimals).split('.')
  const fraction = decimals.replace(/0+$/, '')
  const digits = whole.replace(/\B(?=(?:\d\d)*\d{3}$)/g, ',') + (fraction && `.${fraction}`)
  return value < 0 && digits !== '0' ? `-${digits}` : digits
}

/** One value inside a link. Half an emoji, as a cut text can end with, would make the bare encoding throw. */
export const encodeUrlText = (text: string): string =>
  encodeURIComponent(text.replace(/[\uD800-\uDFFF]/gu, '\uFFFD'))
