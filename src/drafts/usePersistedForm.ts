import { useEffect } from 'react'
import { getPersistedForm, type PersistedForm, type PersistedFormOptions } from './persistedForm'

/**
 * A form that is sent directly, without the queue (persistedForm.ts). Its text stays on the phone until the server has
 * it, even if the app is closed. `start` has the initial values.
 */
export function usePersistedForm<T extends object>(
  name: string,
  start: T,
  options?: PersistedFormOptions<T>,
): PersistedForm<T> {
  // This is the same object at every render.
  const form = getPersistedForm(name, start, options)
  useEffect(() => form.open(), [form])
  return form
}

const NOTHING_TYPED = {}

/** The `keys` of a write without a form. The server recognises a retry even after the app was closed. */
export const usePersistedKeys = (name: string) => usePersistedForm(name, NOTHING_TYPED).keys
