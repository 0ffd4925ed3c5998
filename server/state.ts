import { seedAccounts } from './seed/accounts'
import { seedShell } from './seed/shell'

/** Everything the server knows. A family adds its seed here with one line: `...seedLeads()`. */
export function createWorld(password: string) {
  return {
    ...seedAccounts(password),
    ...seedShell(),
  }
}

export type World = ReturnType<typeof createWorld>
