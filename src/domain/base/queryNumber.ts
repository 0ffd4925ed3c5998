import { z } from 'zod'

/**
 * A number of a query string travels as text. An empty parameter, as a cleared form field sends it, counts as
 * absent and not as zero: nothing costs at most 0 rupees.
 */
export const queryNumber = <Rules extends z.ZodType<number | undefined, number | undefined>>(rules: Rules) =>
  z
    .union([z.string(), z.number()])
    .default('')
    .transform((value) => (String(value).trim() ? Number(value) : undefined))
    .pipe(rules)
