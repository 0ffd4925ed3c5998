import type { Role } from '@/domain'
import { api, isRefusal } from '@/session/client'

/** The firm's people. Who may not see the team, a sub-broker's admin for one, has a page's `own` list of them. */
export async function fetchMembers<Member>(role: Role | undefined, own: string) {
  type Reply = { members?: Member[] }
  if (role === 'SUB_BROKER_ADMIN') return api<Reply>(own)
  return api<Reply>('/broker/team').catch((error) => {
    if (!isRefusal(error, 403)) throw error
    return api<Reply>(own)
  })
}
