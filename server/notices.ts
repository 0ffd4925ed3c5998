import type { Server } from './context'
import { newId, now } from './records'
import type { Notification } from './seed/shell'

type Notice = Pick<Notification, 'kind' | 'title' | 'body' | 'link'>

/** Puts something on the bell of each of these people. */
export function notify({ world }: Server, userIds: Iterable<string | null>, notice: Notice) {
  for (const userId of new Set(userIds))
    if (userId) world.notifications.push({ ...notice, id: newId(), userId, createdAt: now(), readAt: null })
}
