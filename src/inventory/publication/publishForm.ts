import {
  type InventoryPublishInput,
  type InventoryRecord,
  inventoryPublishSchema,
  type ListingPurpose,
  PROPERTY_TYPES,
  RENTABLE_TYPES,
  readAmount,
} from '@/domain'
import type { PublicDetails } from './queries'

/** The fields as they are typed; those taken from a published listing travel along unseen. */
export type PublishValues = Partial<Omit<InventoryPublishInput, 'price' | 'propertyType'>> & {
  propertyType?: InventoryPublishInput['propertyType'] | '' | null
  price?: string | number
  photos: NonNullable<InventoryPublishInput['photos']>
}

export const EMPTY_FORM: PublishValues = {
  title: '',
  description: '',
  localityId: '',
  propertyType: '',
  price: '',
  contactName: '',
  contactPhone: '',
  photos: [],
}

const PUBLIC_FIELDS = [
  'title',
  'description',
  'localityId',
  'propertyType',
  'price',
  'address',
  'bedrooms',
  'bathrooms',
  'balconies',
  'carpetArea',
  'floor',
  'totalFloors',
  'furnishing',
  'securityDeposit',
  'amenities',
  'contactName',
  'contactPhone',
] as const

/** Only a home on offer can become public. */
export const canBePublic = ({ availability, status, purpose }: InventoryRecord) =>
  availability === 'AVAILABLE' && status === 'ACTIVE' && (purpose === 'RENT' || purpose === 'SALE')

export const typesFor = (purpose: unknown) => (purpose === 'SALE' ? PROPERTY_TYPES : RENTABLE_TYPES)

export function valuesOfRecord(record: InventoryRecord): PublishValues {
  const price = record.purpose === 'SALE' ? record.totalSalePrice : record.monthlyRent
  return {
    ...EMPTY_FORM,
    propertyType: record.propertyType as PublishValues['propertyType'],
    localityId: record.localityId ?? '',
    price: price ?? '',
    title: record.sector ? `Property in ${record.sector}` : '',
  }
}

/** What the listing does not have stays as it is in the empty form: the server takes no null there. */
export function valuesOfListing(listing: PublicDetails): PublishValues {
  const known = PUBLIC_FIELDS.filter((field) => listing[field] != null)
  return {
    ...EMPTY_FORM,
    ...Object.fromEntries(known.map((field) => [field, listing[field]])),
    photos: (listing.media ?? []).map(({ url, kind }) => (kind ? { url, kind } : { url })),
  }
}

/** A stored form, also one that was sent: less what belongs to that one request. */
export function valuesOfDraft(draft: object): PublishValues {
  const {
    inventoryId: _,
    confirmedAvailable: __,
    publicPreviewAccepted: ___,
    expectedRevision: ____,
    ...values
  } = draft as PublishValues & { inventoryId?: string }
  return values
}

/** For fields whose rules have no words of their own. */
const HINTS: Record<string, string> = {
  title: 'Write a public title of 8 to 140 characters.',
  localityId: 'Choose the locality.',
  price: 'Enter the price in rupees.',
  description: 'The public description may have up to 5,000 characters.',
  contactName: 'The public contact name may have up to 80 characters.',
  photos: 'Choose up to 50 photos.',
}

/** The body of the request, or the first thing that is wrong with it. */
export function publishBody(values: PublishValues, record: InventoryRecord): InventoryPublishInput {
  const checked = inventoryPublishSchema.safeParse({
    ...values,
    price: readAmount(values.price),
    purpose: record.purpose as ListingPurpose,
    expectedRevision: record.revision,
    confirmedAvailable: true,
    publicPreviewAccepted: true,
  })
  if (checked.success) return checked.data
  const { path, message, code } = checked.error.issues[0]!
  const field = String(path[0])
  if (field === 'propertyType' && code !== 'custom') throw new Error('Choose the property type.')
  throw new Error(HINTS[field] ?? message)
}
