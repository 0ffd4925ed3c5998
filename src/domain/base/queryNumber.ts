import { z } from 'zod'
import { readAmount } from './typedAmount'

/**
 * A number of a query string travels as text. An empty parameter, as a cleared form field sends it, counts as
 * absent and not as zero: nothing costs at most 0 rupees.
 */
export const queryNumber = <Rules extends z.ZodType<number | undefined, number | undefined>>(rules: Rules) =>
  z
    .union([z.string(), z.number()])
    .default('')
    .transform((value) => {
      const number = readAmount(value)
      return number === undefined ? Number.NaN : (number ?? undefined)
    })
    .pipe(rules)

/** The pages of a list, as its query asks for them. */
export const pageNumber = (last: number) => queryNumber(z.int().min(1).max(last).default(1))
export const pageSize = (usual: number) => queryNumber(z.int().min(1).max(100).default(usual))
