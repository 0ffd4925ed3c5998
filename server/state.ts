import { seedAccounts } from './seed/accounts'
import { seedConnect } from './seed/connect'
import { seedInventory } from './seed/inventory'
import { seedLeads } from './seed/leads'
import { seedMarketplace } from './seed/marketplace'
import { seedShell } from './seed/shell'
import { seedAgentKyc } from './seed/workday'

/** Everything the server knows. A family adds its seed here with one line: `...seedLeads()`. */
export function createWorld(password: string) {
  return {
    ...seedAccounts(password),
    ...seedShell(),
    ...seedMarketplace(),
    ...seedConnect(),
    ...seedInventory(),
    ...seedLeads(),
    agentKyc: seedAgentKyc(),
  }
}

export type World = ReturnType<typeof createWorld>
