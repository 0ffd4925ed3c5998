import type { ChatThreadSummary } from './queries'

/** Threads in which the firm had the last word. */
export const countUnread = (threads: ChatThreadSummary[] = []): number =>
  threads.filter(
    ({ lastInboundAt, lastMessageAt }) => lastInboundAt && lastMessageAt && lastInboundAt !== lastMessageAt,
  ).length
