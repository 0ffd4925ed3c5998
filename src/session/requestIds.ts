import { randomUUID } from '@/device/crypto'

/** Ids by which the server knows a write that is sent again after a lost answer: the same content has the same one. */
export function requestIds() {
  const none = { content: '', id: '' }
  let last = none
  return {
    of(content: string): string {
      if (last.content !== content) last = { content, id: randomUUID() }
      return last.id
    },
    /** What is sent from now on is meant as something new. */
    forget() {
      last = none
    },
  }
}
