import { z } from 'zod'

const UNITS: Record<string, [one: string, many: string]> = {
  string: ['character', 'characters'],
  array: ['item', 'items'],
  set: ['item', 'items'],
  map: ['entry', 'entries'],
}
const FORMATS: Record<string, string> = {
  email: 'email address',
  url: 'web address',
  uuid: 'id',
  date: 'date',
  datetime: 'date and time',
}
const TYPES: Record<string, string> = {
  string: 'text',
  int: 'a whole number',
  number: 'a number',
  array: 'a list',
}

function limit(
  bound: string,
  { origin, exact }: { origin: string; exact?: boolean },
  value: number | bigint,
) {
  const [one, many] = UNITS[origin] ?? ['', '']
  return `enter ${exact ? 'exactly' : bound} ${value} ${Number(value) === 1 ? one : many}`.trim()
}

function problem(issue: z.core.$ZodRawIssue): string {
  switch (issue.code) {
    case 'invalid_type':
      return issue.input == null ? 'required' : `enter ${TYPES[issue.expected] ?? 'a valid value'}`
    case 'invalid_value':
      // A box that must be ticked has one value only.
      return issue.input == null || issue.values[0] === true
        ? 'required'
        : `choose one of ${issue.values.join(', ')}`
    case 'too_small':
      if (issue.origin === 'string' && issue.minimum === 1) return 'required'
      return limit(issue.inclusive === false ? 'more than' : 'at least', issue, issue.minimum)
    case 'too_big':
      return limit(issue.inclusive === false ? 'less than' : 'at most', issue, issue.maximum)
    case 'invalid_format':
      return `enter a valid ${FORMATS[issue.format] ?? 'value'}`
    case 'not_multiple_of':
      return `enter a multiple of ${issue.divisor}`
    case 'unrecognized_keys':
      return `unknown field ${issue.keys.join(', ')}`
    default:
      return 'enter a valid value'
  }
}

const SHORT_FORMS = /\b(?:bhk|gst|otp|pan|pg|rera|upi|url)\b/gi

/** The field as a person would name it: contactName as "Contact name", localityId as "Locality", upiId as "UPI". */
function fieldName(path: readonly PropertyKey[] = []): string {
  const field = path.findLast((segment) => typeof segment === 'string') ?? ''
  return field
    .replace(/(?<=.)Ids?$/, '')
    .replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`)
    .replace(SHORT_FORMS, (word) => word.toUpperCase())
}

/**
 * What a check says that has no message of its own. People read the first issue of a refused form, so these name
 * the field and say what to do, and the app and the server say the same.
 */
function standardMessage(issue: z.core.$ZodRawIssue): string {
  const sentence = [fieldName(issue.path), problem(issue)].filter(Boolean).join(': ')
  return sentence.charAt(0).toUpperCase() + sentence.slice(1)
}

z.config({ localeError: standardMessage })
