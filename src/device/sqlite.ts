import { defaultDatabaseDirectory, openDatabaseAsync } from 'expo-sqlite'
import type { SqlConnection } from './sqliteTypes'

export type * from './sqliteTypes'

/** The folder that databases lie in, as a path or URI; null when the phone names none. */
export const databaseDirectory: string | null = defaultDatabaseDirectory ?? null

/** On the phone this is SQLCipher; the browser's build is plain SQLite, which ignores a key. */
export async function openDatabase(name: string): Promise<SqlConnection> {
  const database = await openDatabaseAsync(name)
  // The phone runs overlapping calls on several threads, where one statement would be told the changes of another.
  let last: Promise<unknown> = Promise.resolve()
  const inTurn = <T>(statement: () => Promise<T>): Promise<T> => {
    const result = last.then(statement)
    last = result.catch(() => {})
    return result
  }
  return {
    execAsync: (script) => inTurn(() => database.execAsync(script)),
    runAsync: (sql, params = []) => inTurn(() => database.runAsync(sql, params)),
    getFirstAsync: (sql, params = []) => inTurn(() => database.getFirstAsync(sql, params)),
    getAllAsync: (sql, params = []) => inTurn(() => database.getAllAsync(sql, params)),
    closeAsync: () => inTurn(() => database.closeAsync()),
  }
}
