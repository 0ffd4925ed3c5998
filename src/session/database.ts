import { randomBytes } from '@/device/crypto'
import { fileInfo } from '@/device/files'
import { getItem, setItem } from '@/device/secureStore'
import { databaseDirectory, openDatabase, type SqlConnection } from '@/device/sqlite'
import type { LaunchConfig } from './launchConfig'
import {
  type AccountContext,
  AccountScopeChangedError,
  assertAccountContext,
  captureAccountContext,
} from './store'
import { migrate } from './tables'

export const LOCAL_MUTATION_KINDS = [
  'CAPTURE',
  'CAPTURE_COMPOSE',
  'IMPORT_REVIEW',
  'FOLLOW_UP_CREATE',
  'SITE_VISIT_CREATE',
  'PROPERTY_SURVEY_PHONE',
  'PROPERTY_SURVEY_PHOTO',
  'PROPERTY_CREATE',
  'PROPERTY_EDIT',
  'PROPERTY_PHOTO',
  'OWNER_PROPERTY_CREATE',
  'OWNER_PROPERTY_EDIT',
  'PUBLIC_PUBLISH',
  'REQUIREMENT_CREATE',
  'REQUIREMENT_EDIT',
] as const
export type LocalMutationKind = (typeof LOCAL_MUTATION_KINDS)[number]
export type LocalMutationState = 'DRAFT' | 'QUEUED' | 'SYNCING' | 'SYNCED' | 'FAILED'

/** One draft or queued write. The id is also the `clientMutationId` by which the server knows a resend. */
export interface LocalMutation {
  id: string
  owner_id: string
  kind: LocalMutationKind
  draft_key: string
  payload: string
  file_uri: string | null
  mime: string | null
  state: LocalMutationState
  server_id: string | null
  error: string | null
  attempts: number
  next_at: number
  updated_at: number
  /** Null only in rows from before the column existed: their workspace is unknown. */
  owner_scope: string | null
}

const DATABASE_NAME = 'quorvane-drafts.db'
const KEY_ITEM = 'qvn.drafts.key.v1'
const CONFIG_KEY = 'public-config'

let opening: Promise<SqlConnection> | null = null

/** The one connection to the encrypted database. A failed open is forgotten: the next call tries again. */
export function privateDraftDatabase(): Promise<SqlConnection> {
  if (!opening) {
    const attempt = open()
    opening = attempt
    attempt.catch(() => {
      opening = null
    })
  }
  return opening
}

async function open(): Promise<SqlConnection> {
  const key = (await getItem(KEY_ITEM)) ?? (await makeKey())
  // Checked also because it is written into the script below.
  if (!/^[0-9a-f]{64}$/.test(key)) throw new Error('Invalid draft encryption key. Storage was preserved.')
  const database = await openDatabase(DATABASE_NAME)
  try {
    await database.execAsync(`PRAGMA key = '${key}'; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;`)
    await migrate(database)
    return renewedAfterDamage(database)
  } catch (error) {
    // Left open, the connection would be handed out again with the key that failed.
    await database.closeAsync().catch(() => {})
    throw error
  }
}

/**
 * After one damaged page SQLCipher refuses everything on that connection. The next call then opens another, so
 * that only the draft on that page is out of reach.
 */
function renewedAfterDamage(database: SqlConnection): SqlConnection {
  let isDamaged = false
  const guarded = async <T>(result: Promise<T>): Promise<T> => {
    try {
      return await result
    } catch (error) {
      if (!isDamaged && /malformed|out of memory/i.test(String(error))) {
        isDamaged = true
        await database.closeAsync().catch(() => {})
        opening = null
      }
      throw error
    }
  }
  return {
    execAsync: (script) => guarded(database.execAsync(script)),
    runAsync: (sql, params) => guarded(database.runAsync(sql, params)),
    getFirstAsync: (sql, params) => guarded(database.getFirstAsync(sql, params)),
    getAllAsync: (sql, params) => guarded(database.getAllAsync(sql, params)),
    closeAsync: () => database.closeAsync(),
  }
}

/** Only for a new file: another key for an existing one would lock its drafts away for good. */
async function makeKey(): Promise<string> {
  if (!databaseDirectory) {
    throw new Error('Private draft directory is unavailable. Existing files were preserved.')
  }
  const directory = databaseDirectory.startsWith('file:') ? databaseDirectory : `file://${databaseDirectory}`
  const { exists } = await fileInfo(`${directory.replace(/\/$/, '')}/${DATABASE_NAME}`)
  if (exists) {
    throw new Error(
      'Draft encryption key unavailable. Existing drafts were preserved; restore the key before continuing.',
    )
  }
  const bytes = await randomBytes(32)
  const key = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  await setItem(KEY_ITEM, key)
  return key
}

/** A row may be read and changed only by the account and workspace that wrote it. */
export function assertDraftScope(
  row: Pick<LocalMutation, 'owner_id' | 'owner_scope'>,
  context: AccountContext = captureAccountContext(),
): void {
  assertAccountContext(context)
  if (row.owner_id !== (context.userId ?? 'UNASSIGNED') || row.owner_scope !== context.scope) {
    throw new AccountScopeChangedError(
      'This draft has no verified ownership in this workspace. Its original data is preserved.',
    )
  }
}

/** Small things that this phone remembers, whoever is signed in. */
export async function readSetting(key: string): Promise<string | null> {
  const database = await privateDraftDatabase()
  const row = await database.getFirstAsync<{ value: string }>(
    'SELECT value FROM local_settings WHERE key = ?',
    [key],
  )
  return row?.value ?? null
}

/** The disk is written only when something has changed. */
export async function saveSetting(key: string, value: string): Promise<void> {
  const database = await privateDraftDatabase()
  await database.runAsync(
    `INSERT INTO local_settings (key, value) VALUES (?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value WHERE value <> excluded.value`,
    [key, value],
  )
}

export async function readLaunchConfig(): Promise<LaunchConfig | null> {
  const text = await readSetting(CONFIG_KEY)
  if (!text) return null
  const config = JSON.parse(text)
  if (!config?.app || typeof config.modules !== 'object' || config.modules === null) {
    throw new Error('Saved launch configuration could not be read. It was preserved.')
  }
  return config
}

/** Called after every fetch. */
export const saveLaunchConfig = (config: LaunchConfig): Promise<void> =>
  saveSetting(CONFIG_KEY, JSON.stringify(config))
