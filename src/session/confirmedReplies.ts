interface Reply {
  etag: string
  text: string
}

const MOST = 100

let kept = { epoch: 0, replies: new Map<string, Reply>() }

/**
 * What the server said last to each call, as long as the account is the same one. Asked with its `etag`, the server
 * sends a reply only when it has changed: a page that asks every few seconds costs next to nothing meanwhile.
 * In memory only, because it is personal.
 */
function repliesOf(epoch: number) {
  if (kept.epoch !== epoch) kept = { epoch, replies: new Map() }
  return kept.replies
}

export const lastReply = (epoch: number, path: string) => repliesOf(epoch).get(path)

export function keepReply(epoch: number, path: string, reply: Reply) {
  const replies = repliesOf(epoch)
  // What was asked for last stands last.
  replies.delete(path)
  replies.set(path, reply)
  if (replies.size > MOST) replies.delete(replies.keys().next().value!)
}
