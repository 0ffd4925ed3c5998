import type { FirmUser } from './auth'
import { ofFirm } from './records'
import type { FollowUp, Lead, Visit } from './seed/leads'
import type { World } from './state'

/* How leads and what is planned for them look in replies. */

export const leadOf = (world: World, user: FirmUser, id: string) => ofFirm(world.leads, id, user, 'Lead')

export function person(world: World, userId: string | null) {
  const user = world.users.find(({ id }) => id === userId)
  return user ? { id: user.id, name: user.name } : null
}

const contact = ({ id, name, phone, email, stage }: Lead) => ({ id, name, phone, email, stage })

/** A follow-up or a visit with the person it is for. */
export const taskReply = <T extends FollowUp | Visit>({ firmId: _, ...task }: T, lead: Lead) => ({
  ...task,
  lead: contact(lead),
})
