import { useEffect } from 'react'
import { type KeptAs, type KeptForm, keptForm } from './keptForm'

/**
 * A form that is sent at once, without the queue: what is typed stays on the phone until the server has it, also when
 * the app is closed. `start` is what it says where nothing was typed.
 */
export function useKeptForm<T extends object>(name: string, start: T, as?: KeptAs<T>): KeptForm<T> {
  // The same one at every drawing.
  const form = keptForm(name, start, as)
  useEffect(() => form.open(), [form])
  return form
}

const NOTHING_TYPED = {}

/** For a press without a form that is known again also after the phone has closed the app: the `keys` of its write. */
export const useLastingKeys = (name: string) => useKeptForm(name, NOTHING_TYPED).keys
