import { seedAccounts } from './seed/accounts'
import { seedConnect } from './seed/connect'
import { seedInventory } from './seed/inventory'
import { seedLeads } from './seed/leads'
import { seedShell } from './seed/shell'

/** Everything the server knows. A family adds its seed here with one line: `...seedLeads()`. */
export function createWorld(password: string) {
  return {
    ...seedAccounts(password),
    ...seedShell(),
    ...seedConnect(),
    ...seedInventory(),
    ...seedLeads(),
  }
}

export type World = ReturnType<typeof createWorld>
