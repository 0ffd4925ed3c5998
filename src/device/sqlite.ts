import { defaultDatabaseDirectory, openDatabaseAsync } from 'expo-sqlite'
import type { SqlConnection } from './sqliteTypes'

export type * from './sqliteTypes'

/** The folder that databases lie in, as a path or URI; null when the phone names none. */
export const databaseDirectory: string | null = defaultDatabaseDirectory ?? null

/** On the phone this is SQLCipher; the browser's build is plain SQLite, which ignores a key. */
export async function openDatabase(name: string): Promise<SqlConnection> {
  const database = await openDatabaseAsync(name)
  return {
    execAsync: (script) => database.execAsync(script),
    runAsync: (sql, params = []) => database.runAsync(sql, params),
    getFirstAsync: (sql, params = []) => database.getFirstAsync(sql, params),
    getAllAsync: (sql, params = []) => database.getAllAsync(sql, params),
    closeAsync: () => database.closeAsync(),
  }
}
