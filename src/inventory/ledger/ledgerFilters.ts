import type { PropertyFieldKey } from '@/domain'

/** The view of the folder browser from which the ledger was opened; a reset keeps it. */
const FOLDER_KEYS = [
  'folderMode',
  'surveyShelf',
  'currentInventory',
  'folderYear',
  'folderMonth',
  'folderRoom',
  'folderFurnishing',
  'folderSector',
  'customFolderId',
] as const

/** In the order of the request's query. */
export const LEDGER_KEYS = [
  ...FOLDER_KEYS,
  'status',
  'archived',
  'dateFrom',
  'dateTo',
  'detailFilters',
  'sort',
  'amenities',
  'verificationStatus',
  'hasPhotos',
  'hasVideos',
  'floor',
  'sector',
  'purpose',
  'propertyType',
  'category',
  'bhk',
  'roomKinds',
  'minRate',
  'maxRate',
  'furnishing',
  'availability',
  'sourceType',
  'minBudget',
  'maxBudget',
  'minArea',
  'maxArea',
  'areaUnit',
  'onlyMine',
  'assignedToId',
] as const

export type LedgerKey = (typeof LEDGER_KEYS)[number]
/** Every key is there; an empty text means that it is not set. */
export type LedgerFilters = Record<LedgerKey, string>

export type RouteParams = Record<string, unknown>

const takeTexts = (keys: readonly LedgerKey[], params: RouteParams): LedgerFilters =>
  Object.fromEntries(
    LEDGER_KEYS.map((key) => {
      const value = keys.includes(key) ? params[key] : ''
      return [key, typeof value === 'string' ? value : '']
    }),
  ) as LedgerFilters

export const filtersOfRoute = (params: RouteParams) => takeTexts(LEDGER_KEYS, params)
export const resetFilters = (params: RouteParams) => takeTexts(FOLDER_KEYS, params)

/** Whether a link to the stock means the ledger, not the folders. */
export const hasLedgerFilters = (params: RouteParams): boolean =>
  params.view === 'ledger' || LEDGER_KEYS.some((key) => typeof params[key] === 'string')

export const countFilters = (filters: LedgerFilters): number => Object.values(filters).filter(Boolean).length

type DetailCondition = { min?: number; max?: number } | string[] | boolean | string
type DetailFilters = Partial<Record<PropertyFieldKey, DetailCondition>>

export function readDetailFilters(text: string): DetailFilters {
  try {
    const parsed: unknown = JSON.parse(text)
    return parsed && typeof parsed === 'object' && !Array.isArray(parsed) ? parsed : {}
  } catch {
    return {}
  }
}

const isNothing = (condition: unknown) =>
  condition === undefined ||
  condition === null ||
  condition === '' ||
  (typeof condition === 'object' && Object.keys(condition).length === 0)

/** The text with one field's condition replaced, or taken out when nothing is left of it. */
export function changeDetailFilter(text: string, key: PropertyFieldKey, condition?: DetailCondition | null) {
  const { [key]: _, ...others } = readDetailFilters(text)
  const next = isNothing(condition) ? others : { ...others, [key]: condition }
  return Object.keys(next).length ? JSON.stringify(next) : ''
}

/** The bounds of a number field, whatever a link put there. */
export function boundsOf(condition: unknown): { min?: number; max?: number } {
  const { min, max } = (condition ?? {}) as Record<string, unknown>
  return { ...(typeof min === 'number' && { min }), ...(typeof max === 'number' && { max }) }
}
