import type { ChatMessage } from '../records'

/** Whether the viewer wrote it. Where nobody is named, all of a firm write as one. */
export const isOwn = (
  { senderUserId, direction }: Pick<ChatMessage, 'senderUserId' | 'direction'>,
  viewer: { id?: string; isBroker: boolean },
): boolean =>
  senderUserId ? senderUserId === viewer.id : direction === (viewer.isBroker ? 'OUTBOUND' : 'INBOUND')
