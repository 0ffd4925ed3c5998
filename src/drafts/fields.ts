import { useSyncExternalStore } from 'react'

export type Changes<T> = Partial<T> | ((now: T) => Partial<T>)

/** What a field needs of the form it stands in: a whole form, or one record inside it. */
export interface FormFields<T extends object> {
  read: () => T
  subscribe: (listener: () => void) => () => void
  /**
   * A function also counts while the form is being sent, for photos that were on their way; a press asks `useLocked`
   * first.
   */
  change: (changes: Changes<T>) => void
  isLocked: () => boolean
}

type Inner<T> = Extract<NonNullable<T>, object>
const NOTHING = {}

/** The fields of a record inside a form: `fieldsAt(form, 'details')`, `fieldsAt(fieldsAt(form, 'contacts'), 2)`. */
export function fieldsAt<T extends object, K extends keyof T>(
  fields: FormFields<T>,
  key: K,
): FormFields<Inner<T[K]>> {
  const inner = (outer: T) => (outer[key] ?? NOTHING) as Inner<T[K]>
  return {
    ...fields,
    read: () => inner(fields.read()),
    change: (changes) =>
      fields.change((outer) => {
        const now = inner(outer)
        const added = typeof changes === 'function' ? changes(now) : changes
        return {
          [key]: Array.isArray(now) ? Object.assign([...now], added) : { ...now, ...added },
        } as Partial<T>
      }),
  }
}

/** One value of a form; only what reads it is drawn again when it changes. */
export const useField = <T extends object, K extends keyof T>(fields: FormFields<T>, name: K): T[K] =>
  useSyncExternalStore(fields.subscribe, () => fields.read()[name])

/**
 * What was chosen from a list of colleagues, say, as long as that offers it: a choice is shown and sent by this. Until
 * the list has come it holds.
 */
export const stillOffered = (chosen: string | null, offered?: readonly string[]): string | null =>
  chosen && offered && !offered.includes(chosen) ? null : chosen

/** What several values say together, such as whether a form is complete. Drawn again only when it is another answer. */
export const useAnswer = <T extends object, Answer extends string | number | boolean | undefined>(
  fields: Pick<FormFields<T>, 'read' | 'subscribe'>,
  answer: (values: T) => Answer,
): Answer => useSyncExternalStore(fields.subscribe, () => answer(fields.read()))

/** Whether the form takes no text now, because it still loads or is being sent. */
export const useLocked = (fields: Pick<FormFields<object>, 'subscribe' | 'isLocked'>): boolean =>
  useSyncExternalStore(fields.subscribe, fields.isLocked)
