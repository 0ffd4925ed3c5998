import { z } from 'zod'
import { withRules } from './crossField'
import { queryNumber } from './queryNumber'

const commit = z.string().regex(/^[0-9a-f]{40}$/)
const digest = z.string().regex(/^[0-9a-f]{64}$/)
const utcInstant = z.iso.datetime()

const releaseSchema = z.object({
  version: z.string().regex(/^\d+\.\d+\.\d+$/),
  commit,
  builtAt: utcInstant,
  publishedAt: utcInstant,
})

/** What the download page knows about the current release of the web portals and the Android app. */
export const releaseManifestSchema = z.object({
  schemaVersion: z.literal(1),
  environment: z.enum(['staging', 'production']),
  portals: releaseSchema,
  android: releaseSchema.extend({
    versionCode: z.int().positive(),
    url: z.string().regex(/^\/downloads\/[A-Za-z0-9._-]+\.apk$/),
    sha256: digest,
    bytes: z.int().positive(),
    certificateSha256: digest,
  }),
  screenshots: z
    .array(
      z.object({
        src: z.string().regex(/^\/product\/[A-Za-z0-9._-]+\.(?:png|webp|jpg)$/),
        description: z.string().max(300),
        versionCode: z.int().positive(),
        commit: commit.nullable(),
        capturedAt: utcInstant,
      }),
    )
    .max(12),
})
export type ReleaseManifest = z.output<typeof releaseManifestSchema>

const pageNumber = (last: number) => queryNumber(z.int().min(1).max(last).default(1))
const pageSize = (usual: number) => queryNumber(z.int().min(1).max(100).default(usual))
const queryFlag = z.enum(['true', 'false'])
const searchText = z.string().trim().max(200)

export const inboxListQuerySchema = z.object({
  channel: z.enum(['WHATSAPP', 'CHAT', 'SMS', 'EMAIL']).default('WHATSAPP'),
  q: searchText.optional(),
  unread: queryFlag.optional(),
  /** Asks for pages with totals. */
  paginated: queryFlag.optional(),
  page: pageNumber(1_000_000),
  pageSize: pageSize(50),
})
export type InboxListQueryInput = z.input<typeof inboxListQuerySchema>
export type InboxListQuery = z.output<typeof inboxListQuerySchema>

/** The business records that platform staff browse, with their labels. */
export const ADMIN_BUSINESS_RESOURCES = {
  leads: 'Leads',
  requirements: 'Requirements',
  imports: 'Imports',
  sources: 'Source entries',
  inventory: 'Inventory',
  listings: 'Published listings',
  conversations: 'Conversations',
  messages: 'Messages',
  kyc: 'KYC submissions',
  shifts: 'Shifts',
  followups: 'Follow-ups',
  visits: 'Site visits',
  invoices: 'Invoices',
  automations: 'Automation rules',
  runs: 'Automation runs',
  webhooks: 'Webhook events',
  jobs: 'Background jobs',
  ai: 'AI usage',
} as const
export type AdminBusinessResource = keyof typeof ADMIN_BUSINESS_RESOURCES

export const adminBusinessResourceSchema = z.enum(
  Object.keys(ADMIN_BUSINESS_RESOURCES) as AdminBusinessResource[],
)

const instant = z.iso.datetime({ offset: true })
const recordId = z.string().min(1).max(100)

export const adminBusinessQuerySchema = withRules(
  z.object({
    organizationId: recordId.optional(),
    memberId: recordId.optional(),
    q: searchText.optional(),
    status: z.string().max(60).optional(),
    archive: z.enum(['all', 'active', 'archived']).default('all'),
    from: instant.optional(),
    to: instant.optional(),
    sort: z.enum(['newest', 'oldest']).default('newest'),
    page: pageNumber(100_000),
    pageSize: pageSize(30),
  }),
  ({ from, to }, complain) => {
    if (from && to && Date.parse(from) > Date.parse(to)) complain(['to'], 'End must be on or after start')
  },
)
export type AdminBusinessQueryInput = z.input<typeof adminBusinessQuerySchema>
export type AdminBusinessQuery = z.output<typeof adminBusinessQuerySchema>
