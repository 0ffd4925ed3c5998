import { isBrokerRole } from '@/domain'
import type { World } from './state'

/** The people of a firm, or of all firms, to choose from. */
export const membersToChoose = (world: World, firm?: string | null) =>
  world.users
    .filter(({ role, firmId }) => isBrokerRole(role) && (!firm || firmId === firm))
    .map(({ id, name, firmId }) => ({
      id,
      name,
      organization: { name: world.firms.find((each) => each.id === firmId)?.name },
    }))
