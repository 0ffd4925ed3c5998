import { z } from 'zod'

type Updatable<Field extends z.ZodType> = z.ZodOptional<
  Field extends z.ZodDefault<infer Inner extends z.ZodType> ? Inner : Field
>

/**
 * The fields of a record as an update carries them: each optional, none filled by a default. `partial()` would
 * keep the defaults and so reset whatever an update leaves out.
 */
export function updateShape<Shape extends Record<string, z.ZodType>>(shape: Shape) {
  const fields = Object.entries(shape).map(([name, field]) => {
    const rule = field instanceof z.ZodDefault ? (field.unwrap() as z.ZodType) : field
    return [name, rule.optional()]
  })
  return Object.fromEntries(fields) as { [Name in keyof Shape]: Updatable<Shape[Name]> }
}
