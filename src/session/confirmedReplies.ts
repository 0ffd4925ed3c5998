interface Reply {
  etag: string
  text: string
}

/** So many characters are kept at most, of all replies together. */
const ROOM = 4_000_000

let kept = { epoch: 0, size: 0, replies: new Map<string, Reply>() }

/**
 * What the server said last to each call, as long as the account is the same one. Asked with its `etag`, the server
 * sends a reply only when it has changed: a page that asks every few seconds costs next to nothing meanwhile.
 * In memory only, because it is personal.
 */
function keptFor(epoch: number) {
  if (kept.epoch !== epoch) kept = { epoch, size: 0, replies: new Map() }
  return kept
}

export const lastReply = (epoch: number, path: string) => keptFor(epoch).replies.get(path)

export function keepReply(epoch: number, path: string, reply: Reply) {
  const store = keptFor(epoch)
  const drop = (name: string) => {
    store.size -= store.replies.get(name)?.text.length ?? 0
    store.replies.delete(name)
  }
  // What was asked for last stands last.
  drop(path)
  store.replies.set(path, reply)
  store.size += reply.text.length
  for (const oldest of store.replies.keys()) {
    if (store.size <= ROOM) break
    drop(oldest)
  }
}
