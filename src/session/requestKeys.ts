import { randomUUID } from '@/device/crypto'

/**
 * The keys of one press, by which the server knows a request that is sent again after a lost answer. The same content
 * has the same key until it is forgotten, also when other content was asked for in between: one write may make several
 * requests.
 */
export interface PressKeys {
  /** A promise where the key is stored first: nothing leaves the phone that it would not know again. */
  of(content: string): string | Promise<string>
  /** What is sent from now on is meant as something new. */
  forget(): void
  /** The write has succeeded: the text that was sent needn't be kept any more. */
  settle?(): void
}

/** Those of a kept text. Its page may be left and opened again, and the next press come before the first is answered. */
export interface RequestKeys {
  press(): PressKeys
}

/** Who presses once more for a lost answer does so before long. After that the same is meant anew, a call for example. */
export const LASTING_MS = 600_000

/** The requests of one record that wait for an answer, by their content. */
export type Unanswered = Map<string, { key: string; at: number }>

/** What the latest press began with, on whatever page. */
let latest = ''

/**
 * Keys for one press. Those that an earlier press left unanswered hold while this one begins with the same request;
 * else something was done since, and the same later is meant anew.
 */
export function requestKeys(unanswered: Unanswered = new Map()) {
  let begun = false
  return {
    of(content: string): string {
      const at = Date.now()
      const known = unanswered.get(content)
      if (!begun) {
        // Another press may have undone it since. Only what creates something would be there twice.
        const isSame = content === latest || content.startsWith('POST ')
        if (!known || !isSame || at - known.at >= LASTING_MS) unanswered.clear()
        latest = content
      }
      begun = true
      const key = unanswered.get(content)?.key ?? randomUUID()
      unanswered.set(content, { key, at })
      return key
    },
    forget: () => unanswered.clear(),
  } satisfies PressKeys
}

let current: PressKeys | undefined

/** Whatever the step asks of the server before it first waits takes these keys. */
export function withRequestKeys<T>(keys: PressKeys, step: () => T): T {
  const outer = current
  current = keys
  try {
    return step()
  } finally {
    current = outer
  }
}

export const currentRequestKeys = () => current
