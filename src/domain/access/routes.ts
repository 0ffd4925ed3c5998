import type { Role } from '../base/enums'
import type { To } from '../base/paths'
import { moduleForPath } from './modules'

const firstSegment = (...names: string[]) => new RegExp(`^/(?:${names.join('|')})(?:/|$)`)

const OPEN_TO_VISITORS = ['home', 'search', 'profile', 'property', 'locality', 'broker']

/** Routes of the marketplace; those of `nativeGuestPath` open without signing in. */
export const nativeConsumerPath = firstSegment(
  ...OPEN_TO_VISITORS,
  'saved',
  'messages',
  'post-property',
  'my-listings',
  'my-visits',
  'enquiries',
  'customer-requirements',
  'customer-overview',
  'chat',
)
export const nativeGuestPath = firstSegment(...OPEN_TO_VISITORS)

const HOMES: Record<Role, To> = {
  USER: '/(user)/home',
  PROPERTY_OWNER: '/owner-properties',
  SUPER_ADMIN: '/time-logging',
  MODERATOR: '/admin',
  SUPPORT: '/admin',
  BROKER_ADMIN: '/(broker)/dashboard',
  SUB_BROKER_ADMIN: '/(broker)/dashboard',
  BROKER_AGENT: '/(broker)/dashboard',
}

export const nativeHomeForRole = (role?: Role | null): To => HOMES[role ?? 'USER']

/** The one workspace screen that the platform's own administrator may open in the app. */
export const nativePlatformMonitorAllowed = (path: string, role?: Role | null): boolean =>
  role === 'SUPER_ADMIN' && path === '/time-logging'

/** The first rule whose pattern fits names the module. */
const MODULE_RULES: readonly [pattern: RegExp, module: string][] = [
  [/^\/(?:(?:team|team-invite|leaderboard)$|(?:team-member|agent-assignments)\/)/, 'team'],
  [/^\/performance$/, 'today'],
  [/^\/time-logging$/, 'time_logging'],
  [/^\/(?:agent-kyc|kyc)$/, 'kyc'],
  [firstSegment('my-visits'), 'slot_booking'],
  [firstSegment('customer-requirements'), 'tenant_requirements'],
  [nativeConsumerPath, 'consumer'],
  [/^\/(?:area-directory|pdf-inventory)$/, 'inventory'],
  [/^\/inventory-listings$/, 'consumer'],
  [
    firstSegment(
      'inventory',
      'inventory-edit',
      'inventory-ledger',
      'inventory-survey',
      'publish-rental',
      'publication-reviews',
      'scanner',
      'listing-scanner',
    ),
    'inventory',
  ],
  [
    firstSegment(
      'lead',
      'leads',
      'add-lead',
      'lead-share-photos',
      'schedule-visit',
      'pipeline',
      'follow-ups',
      'visits',
      'visits-maps',
      'requirements',
      'requirement-edit',
    ),
    'leads',
  ],
  [firstSegment('inbox', 'capture', 'import-review', 'wa', 'whatsapp-broadcast'), 'inbox'],
  [firstSegment('automations', 'connectors'), 'automation'],
  [/^\/dashboard$/, 'today'],
]

/** The module that owns a route of the app, given by the name under which it is declared ("/lead/[id]"). */
export function nativeModuleKey(path: string): string {
  const rule = MODULE_RULES.find(([pattern]) => pattern.test(path))
  return rule?.[1] ?? moduleForPath(path, 'web') ?? 'legacy'
}
