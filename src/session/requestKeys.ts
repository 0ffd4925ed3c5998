import { randomUUID } from '@/device/crypto'
import { registerSessionReset } from './store'

/** One try to send something. */
export interface Attempt {
  /** By it the server knows the same again, if it reads it. */
  key: string
  /** When the first try began that has had no answer yet; nothing where this is the first. */
  since?: number
}

/**
 * The idempotency keys of one press, by which the server knows a request that is sent again after a lost answer. The
 * same content has the same key until it is forgotten, also when other content was asked for in between: one write may
 * make several requests.
 */
export interface PressKeys {
  /**
   * `mustBeSingle` for what would be there twice, though it creates no record. A promise where the key is stored first:
   * nothing leaves the phone that it would not know again.
   */
  of(content: string, mustBeSingle?: boolean): Attempt | Promise<Attempt>
  /** What is sent from now on is meant as something new. */
  forget(): void
  /** The write has succeeded: the text that was sent needn't be kept any more. */
  settle?(): void
  /** It isn't on its way any more, whatever has come of it. */
  end?(): void
}

/** Those of a kept text. Its page may be left and opened again, and the next press come before the first is answered. */
export interface RequestKeys {
  press(): PressKeys
}

/** Who presses once more for a lost answer does so before long. After that the same is meant anew, a call for example. */
export const LASTING_MS = 600_000

/** The first and the latest try of a request that waits for its answer. */
export type Tried = { key: string; since: number; at: number }

/** The requests of one record that wait for an answer, by their content. */
type Unanswered = Map<string, Tried>

/** By what each write begins with, on whatever page: a sheet may be closed and opened again before the next press. */
const waiting = new Map<string, Unanswered>()
registerSessionReset(() => waiting.clear())

/** What the latest press began with, on whatever page. */
let latest = ''

/** The next try of a request; the first has a key of its own. */
export function tryAgain(before: Tried | undefined, at: number): { attempt: Attempt; tried: Tried } {
  const key = before?.key ?? randomUUID()
  return { attempt: { key, since: before?.since }, tried: { key, since: before?.since ?? at, at } }
}

/** Method and path of a request. */
export const whereTo = (content: string): string => content.split(' ', 2).join(' ')

/**
 * Keys for one press. Those that an earlier press left unanswered hold while this one begins with the same request;
 * else something was done since, and the same later is meant anew. `record` tells apart what begins at the same place.
 */
export function requestKeys(record = '') {
  let unanswered: Unanswered | undefined
  const begin = (content: string, at: number, mustBeSingle: boolean): Unanswered => {
    const name = `${record} ${whereTo(content)}`
    const known = waiting.get(name)
    const first = known?.get(content)
    // Another press may have undone it since. Only what creates something would be there twice.
    const isSame = mustBeSingle || content === latest || content.startsWith('POST ')
    latest = content
    if (known && first && isSame && at - first.at < LASTING_MS) return known
    const own: Unanswered = new Map()
    waiting.set(name, own)
    return own
  }
  return {
    of(content: string, mustBeSingle = false): Attempt {
      const at = Date.now()
      unanswered ??= begin(content, at, mustBeSingle)
      const { attempt, tried } = tryAgain(unanswered.get(content), at)
      unanswered.set(content, tried)
      return attempt
    },
    forget: () => unanswered?.clear(),
  } satisfies PressKeys
}
