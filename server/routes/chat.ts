import type { ChatThreadSummary } from '@/consumer/queries'
import { signedIn } from '../auth'
import type { RouteFamily } from '../context'

/** Conversations with the marketplace's firms: the customer's own, or those of the firm. */
export const chatRoutes: RouteFamily = (api, { world }) => {
  api.get('/chat/threads', (c) => {
    const user = signedIn(c)
    return c.json<ChatThreadSummary[]>(
      world.chatThreads
        .filter(
          ({ userId, firmId }) => userId === user.id || (user.firmId !== null && firmId === user.firmId),
        )
        .map(({ userId: _, firmId, ...thread }) => {
          const firm = world.firms.find(({ id }) => id === firmId)
          const profile = world.brokerProfiles.find((each) => each.firmId === firmId)
          const organization = firm && {
            name: firm.name,
            logoUrl: profile?.logoUrl,
            verification: profile?.verification,
          }
          return { ...thread, organization }
        })
        .sort((a, b) => b.lastMessageAt.localeCompare(a.lastMessageAt)),
    )
  })
}
