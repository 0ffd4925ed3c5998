import { randomUUID } from '@/device/crypto'

/**
 * The keys by which the server knows a request that is sent again after a lost answer. The same content has the same
 * key until it is forgotten, also when other content was asked for in between: one write may make several requests.
 */
export interface RequestKeys {
  /** A promise where the key is stored first: nothing leaves the phone that it would not know again. */
  of(content: string): string | Promise<string>
  /** What is sent from now on is meant as something new. */
  forget(): void
  /** The write has succeeded: the text that was sent needn't be kept any more. */
  settle?(): void
}

/** Keys that last as long as the object. */
export function requestKeys() {
  const keys = new Map<string, string>()
  return {
    of(content: string): string {
      const key = keys.get(content) ?? randomUUID()
      keys.set(content, key)
      return key
    },
    forget() {
      keys.clear()
    },
  } satisfies RequestKeys
}
