import { clearCache, deleteFile } from '@/device/files'
import { forgetPictures } from '@/device/images'
import { privateDraftDatabase } from './database'
import { forgetPhonePhotos } from './phonePhotos'

/** Temporary copies and shown pictures don't tell whose they are; whoever is left loads theirs again. */
export const forgetCopies = () => Promise.all([clearCache(), forgetPictures()])

/** Deletes an account's rows and their files. Gives the workspaces that it had on this phone. */
export async function forgetRows(userId: string): Promise<string[]> {
  const database = await privateDraftDatabase()
  const found = await database.getAllAsync<{ scope: string }>(
    `SELECT owner_scope AS scope FROM local_mutations WHERE owner_id = ? AND owner_scope IS NOT NULL
     UNION SELECT owner_scope FROM inbox_drafts_scoped WHERE owner_id = ?`,
    [userId, userId],
  )
  const files = await database.getAllAsync<{ uri: string }>(
    'SELECT file_uri AS uri FROM local_mutations WHERE owner_id = ? AND file_uri IS NOT NULL',
    [userId],
  )
  // Whatever names an owner, also tables of older versions.
  const tables = await database.getAllAsync<{ name: string }>(
    `SELECT name FROM sqlite_master WHERE type = 'table'
     AND EXISTS (SELECT 1 FROM pragma_table_info(sqlite_master.name) AS columns WHERE columns.name = 'owner_id')`,
  )
  // The files first: without their rows nobody would find them again.
  for (const { uri } of files) await deleteFile(uri)
  await forgetPhonePhotos(userId)
  for (const { name } of tables) await database.runAsync(`DELETE FROM "${name}" WHERE owner_id = ?`, [userId])
  // Deleted texts would stay in the file's free pages.
  await database.execAsync('VACUUM')
  return found.map(({ scope }) => scope)
}
