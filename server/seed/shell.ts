import {
  DEFAULT_APP_CONFIG,
  defaultModulePolicies,
  type ErrorCode,
  FeatureFlagKey,
  GROWTH_FEATURES,
  type ModulePolicy,
  type ModulePolicyMap,
} from '@/domain'

export interface Notification {
  id: string
  userId: string
  kind: string
  title: string
  body: string
  /** A path of the web workspace, or a web address. */
  link: string
  createdAt: string
  readAt: string | null
}

/** An e-mail that a real server would have sent. */
export interface Mail {
  to: string
  subject: string
  /** The one-time code in it. */
  code?: string
  link?: string
  at: string
}

/** A code that waits to be typed in, for an e-mail address or for a started sign-in. */
export interface PendingCode {
  /** The address, or the id of the sign-in challenge. */
  id: string
  email: string
  code: string
  expiresAt: number
  resendAt: number
  triesLeft: number
}

export interface StoredFile {
  bytes: Uint8Array<ArrayBuffer>
  contentType: string
}

/** What goes wrong with the next calls that match. */
export interface Trouble {
  /** Any method when absent. */
  method?: string
  /** Without /api and query text; a `*` stands for any text. */
  path: string
  /** How many calls; 1 when absent. */
  times?: number
  /** An error reply. */
  status?: number
  code?: ErrorCode
  message?: string
  /** No answer at all: the connection ends before or after the call was carried out. */
  cut?: 'before' | 'after'
  delayMs?: number
}

export interface LoggedRequest {
  method: string
  path: string
  query: Record<string, string>
  /** X-Client of the request. */
  client?: string
  /** Who the access token speaks for. */
  userId?: string
  body?: unknown
  at: string
}

/** Every module can be opened, the growth features and the marketplace by everyone. */
function modules(): ModulePolicyMap {
  const everyones = ['marketplace', ...GROWTH_FEATURES.map(({ key }) => key)]
  const everyone: ModulePolicy['roles'] = ['SUPER_ADMIN', 'BROKER_ADMIN', 'BROKER_AGENT', 'USER']
  return Object.fromEntries(
    Object.entries(defaultModulePolicies()).map(([key, { roles }]) => [
      key,
      { state: 'ACTIVE', roles: everyones.includes(key) ? everyone : roles },
    ]),
  )
}

function launchConfig() {
  const { GOOGLE_WEB_CLIENT_ID: webClientId = '', GOOGLE_ANDROID_CLIENT_ID: androidClientId = '' } =
    process.env
  return {
    app: {
      ...structuredClone(DEFAULT_APP_CONFIG),
      siteUrl: 'https://quorvane.example',
      supportEmail: 'help@quorvane.example',
      supportPhone: '+91 124 400 0100',
      supportWhatsApp: '+91 98100 00100',
      officeAddress: 'Golf Course Road, Sector 54, Gurugram 122002',
    },
    flags: Object.fromEntries(
      [...Object.values(FeatureFlagKey), ...GROWTH_FEATURES.map(({ key }) => key)].map((key) => [key, true]),
    ) as Record<string, boolean>,
    integrations: {
      google_oauth: {
        configured: !!(webClientId || androidClientId),
        webClientId,
        androidClientId,
        iosClientId: '',
      },
    },
    apiVersion: '1.0.0',
    modules: modules(),
  }
}

export function seedShell() {
  return {
    config: launchConfig(),
    notifications: [] as Notification[],
    pushTokens: [] as { userId: string; token: string; platform: string }[],
    clientErrors: [] as { message: string; route?: string | null; at: string }[],
    codes: [] as PendingCode[],
    /** Sign-ins that wait for a device to be signed out: challenge to user. */
    deviceChallenges: new Map<string, string>(),
    mail: [] as Mail[],
    /** Uploaded files by name; seeded pictures come from server/seed/photos. */
    files: new Map<string, StoredFile>(),
    /** Signed uploads that wait for their file: token to file name. */
    uploads: new Map<string, { file: string; contentType: string }>(),
    /** Uploads go as a form, as to the other storage service. */
    formUploads: false,
    /** First results of creations that may be sent twice. */
    firstResults: new Map<string, unknown>(),
    troubles: [] as Trouble[],
    requests: [] as LoggedRequest[],
  }
}
