import { z } from 'zod'
import { INVENTORY_PROPERTY_TYPES } from './propertyFields'

export const inventoryDateSchema = z.iso.date()
export const inventoryMonthSchema = z
  .string()
  .regex(/^(19|20|21)\d\d-(0[1-9]|1[0-2])$/, 'Choose a year and month')
export const inventoryFolderModeSchema = z.enum(['AVAILABLE', 'RENTED', 'REVIEW', 'SURVEY'])
export type InventoryFolderMode = z.infer<typeof inventoryFolderModeSchema>

export const createInventoryFolderSchema = z.object({
  kind: z.enum(['SECTOR', 'CUSTOM']),
  label: z.string().trim().min(1).max(100),
})

/** Records of these types are filed by their type, not by their rooms. */
export const NAMED_INVENTORY_TYPES = [
  'PENTHOUSE',
  'BUILDER_FLOOR',
  'INDEPENDENT_HOUSE',
  'APARTMENT',
  'VILLA',
] as const

/** How far India's clocks are ahead of UTC, in milliseconds. */
export const INDIA_OFFSET = 19_800_000

/** The day in India, whatever the device's own zone is. */
export function inventoryDate(instant: Date | number = Date.now()): string {
  return new Date(Number(instant) + INDIA_OFFSET).toISOString().slice(0, 10)
}

export function inventoryMonth(instant: Date | number = Date.now()): string {
  return inventoryDate(instant).slice(0, 7)
}

const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]

// Indian English shortens September to four letters.
const shortMonth = (name: string) => (name === 'September' ? 'Sept' : name.slice(0, 3))

/** 2025-03-05 as 5 Mar 2025. */
export function inventoryDateLabel(day: string): string {
  const [year, month, date] = day.split('-')
  const name = MONTHS[Number(month) - 1]
  return name ? `${Number(date)} ${shortMonth(name)} ${year}` : day
}

/** 2025-03 as March 2025. */
export function inventoryMonthLabel(month: string): string {
  const [year, number] = month.split('-')
  const name = MONTHS[Number(number) - 1]
  return name ? `${name} ${year}` : month
}

type Loose = string | number | null

/** What the folder rules read of a record; a form's values fit as well as a stored record. */
export interface FolderFacts {
  sector?: string | null
  address?: string | null
  houseNo?: string | null
  purpose?: string | null
  category?: string | null
  propertyType?: string | null
  roomKind?: string | null
  bhk?: Loose
  furnishing?: string | null
  floor?: string | null
  unitLabel?: string | null
  area?: Loose
  areaUnit?: string | null
  monthlyRent?: Loose
  rent?: Loose
  totalSalePrice?: Loose
}

const written = (text?: string | null) => !!text?.trim()
const positive = (value?: Loose) => Number(value ?? 0) > 0

/** The facts that a record still lacks before it may be listed as available or rented out. */
export function missingInventoryFolderFields(record: FolderFacts): string[] {
  const { purpose, category, roomKind } = record
  const rent = record.monthlyRent ?? record.rent
  const price =
    purpose === 'SALE' ? record.totalSalePrice : purpose === 'RENT' ? rent : (rent ?? record.totalSalePrice)
  const facts: [label: string, known: boolean][] = [
    ['Sector / locality', written(record.sector)],
    ['Address or house / plot number', written(record.address) || written(record.houseNo)],
    ['Transaction', purpose === 'RENT' || purpose === 'SALE'],
    ['Category', !!category],
    ['Property type', !!record.propertyType],
    [
      'Room configuration',
      category !== 'RESIDENTIAL' ||
        roomKind === 'STUDIO' ||
        roomKind === 'RK' ||
        (roomKind === 'BHK' && positive(record.bhk)),
    ],
    ['Furnishing', (category !== 'RESIDENTIAL' && category !== 'COMMERCIAL') || !!record.furnishing],
    [
      'Floor or unit',
      record.propertyType !== 'BUILDER_FLOOR' || written(record.floor) || written(record.unitLabel),
    ],
    ['Area and unit', positive(record.area) && !!record.areaUnit],
    [purpose === 'SALE' ? 'Total sale price' : 'Monthly rent', positive(price)],
  ]
  return facts.filter(([, known]) => !known).map(([label]) => label)
}

export function inventoryRoomFolder(record: FolderFacts): string {
  const { propertyType, roomKind, bhk } = record
  if (propertyType && (NAMED_INVENTORY_TYPES as readonly string[]).includes(propertyType))
    return `TYPE:${propertyType}`
  if (roomKind === 'STUDIO' || roomKind === 'RK') return roomKind
  if (bhk && (!roomKind || roomKind === 'BHK')) return `BHK:${bhk}`
  return propertyType ? `TYPE:${propertyType}` : 'OTHER'
}

export interface InventoryFolderDefaults {
  roomKind?: 'BHK' | 'RK' | 'STUDIO'
  bhk?: number
  category?: 'RESIDENTIAL'
  propertyType?: (typeof INVENTORY_PROPERTY_TYPES)[number]
  furnishing?: 'UNFURNISHED' | 'SEMI_FURNISHED' | 'FULLY_FURNISHED'
}

/** The fields that a record created inside a room folder starts with. */
export function inventoryFolderDefaults(
  room?: string | null,
  furnishing?: string | null,
): InventoryFolderDefaults {
  const defaults: InventoryFolderDefaults = {}
  const bhk = Number(/^BHK:(\d{1,3})$/.exec(room ?? '')?.[1] ?? 0)
  if (bhk >= 1 && bhk <= 100) Object.assign(defaults, { roomKind: 'BHK', bhk, category: 'RESIDENTIAL' })
  if (room === 'RK' || room === 'STUDIO') Object.assign(defaults, { roomKind: room, category: 'RESIDENTIAL' })
  const type = INVENTORY_PROPERTY_TYPES.find((known) => room === `TYPE:${known}`)
  if (type) defaults.propertyType = type
  if (furnishing === 'UNFURNISHED' || furnishing === 'SEMI_FURNISHED' || furnishing === 'FULLY_FURNISHED')
    defaults.furnishing = furnishing
  return defaults
}

/** The sector choices of the pickers: Sector 9 stands before Sector 10. */
export function surveySectors(names: readonly string[] = []): string[] {
  const order = new Intl.Collator('en-IN', { numeric: true })
  return [...new Set([...names, 'Sector 27'])].sort(order.compare)
}

const SECTOR = /^(?:sec(?:tor)?[. -]*)?0*(\d{1,3})([a-z]?)( ?[/ -] ?)?(part)? ?(\d{1,2})?\.?$/i

/** Brings the ways to write a sector to one: sec-045 is Sector 45, Sector 10a part 02 is Sector 10A/2. */
export function canonicalInventorySector(text: string): string {
  const name = text.trim().replace(/\s+/g, ' ')
  const [, number, letter = '', separator, word, part] = SECTOR.exec(name) ?? []
  if (!number) return name
  // Digits straight after digits are one longer number, such as a PIN code, and no part of a sector.
  if (part ? !letter && !separator && !word : separator || word) return name
  return `Sector ${number}${letter.toUpperCase()}${part ? `/${Number(part)}` : ''}`
}
