import type { z } from 'zod'

/**
 * Adds rules across the fields of an object. They also run when single fields are wrong, so that a form hears of
 * everything at once; a rule must therefore bear values of any type.
 */
export function withRules<S extends z.ZodObject>(
  schema: S,
  rules: (values: z.output<S>, complain: (path: (string | number)[], message: string) => void) => void,
): S {
  return schema.superRefine(
    (values, context) =>
      rules(values as z.output<S>, (path, message) => context.addIssue({ code: 'custom', path, message })),
    { when: ({ value }) => typeof value === 'object' && value !== null },
  )
}
