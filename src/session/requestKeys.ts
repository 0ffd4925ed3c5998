import { randomUUID } from '@/device/crypto'

/**
 * The keys by which the server knows a request that is sent again after a lost answer. The same content has the same
 * key until all are forgotten, also when other content was asked for in between: one write may make several requests.
 */
export interface RequestKeys {
  /** A promise where the key is stored first: nothing leaves the phone that it would not know again. */
  of(content: string): string | Promise<string>
  /** What is sent from now on is meant as something new. */
  forget(): void
  /** The write has succeeded: the text that was sent needn't be kept any more. */
  settle?(): void
}

/** Who presses once more for a lost answer does so before long. After that the same is meant anew, a call for example. */
export const LASTING_MS = 600_000

/** The requests of one record that wait for an answer, by their content. */
export type Unanswered = Map<string, { key: string; at: number }>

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
      if (!begun && !(known && at - known.at < LASTING_MS)) unanswered.clear()
      begun = true
      const key = unanswered.get(content)?.key ?? randomUUID()
      unanswered.set(content, { key, at })
      return key
    },
    forget: () => unanswered.clear(),
  } satisfies RequestKeys
}

let current: RequestKeys | undefined

/** Whatever the step asks of the server before it first waits takes these keys. */
export function withRequestKeys<T>(keys: RequestKeys, step: () => T): T {
  const outer = current
  current = keys
  try {
    return step()
  } finally {
    current = outer
  }
}

export const currentRequestKeys = () => current
