import { z } from 'zod'

const UNITS: Record<string, string> = { string: 'characters', array: 'items', set: 'items', map: 'entries' }
const FORMATS: Record<string, string> = {
  email: 'email address',
  url: 'web address',
  uuid: 'id',
  date: 'date',
  datetime: 'date and time',
}

function limit(bound: string, issue: { origin: string; exact?: boolean }, value: number | bigint): string {
  const unit = UNITS[issue.origin]
  const shown =
    unit && Number(value) === 1 ? `1 ${unit.replace(/ies$/, 'y').replace(/s$/, '')}` : `${value} ${unit}`
  return `Enter ${issue.exact ? 'exactly' : bound} ${unit ? shown : value}`
}

/**
 * What a check says that has no message of its own. People read the first issue of a refused form, so these are
 * sentences, and the same ones in the app and on the server.
 */
function standardMessage(issue: z.core.$ZodRawIssue): string {
  switch (issue.code) {
    case 'invalid_type':
      return issue.input == null
        ? 'Required'
        : `Enter a valid ${issue.expected === 'int' ? 'whole number' : issue.expected}`
    case 'invalid_value':
      return `Choose one of: ${issue.values.join(', ')}`
    case 'too_small':
      return limit(issue.inclusive === false ? 'more than' : 'at least', issue, issue.minimum)
    case 'too_big':
      return limit(issue.inclusive === false ? 'less than' : 'at most', issue, issue.maximum)
    case 'invalid_format':
      return `Enter a valid ${FORMATS[issue.format] ?? 'value'}`
    case 'not_multiple_of':
      return `Enter a multiple of ${issue.divisor}`
    case 'unrecognized_keys':
      return `Unknown field: ${issue.keys.join(', ')}`
    default:
      return 'Enter a valid value'
  }
}

z.config({ localeError: standardMessage })
