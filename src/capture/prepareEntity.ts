import type { z } from 'zod'
import {
  type BrokerRequirementInput,
  type BrokerRequirementValues,
  brokerRequirementSchema,
  formNumber,
  type InventoryValues,
  inventoryInputSchema,
  offeredRequirement,
  preparePropertyDetails,
  refusalOf,
} from '@/domain'
import type { PropertyValues, Typed } from '@/inventory/propertyValues'
import { currentTitle } from './demandTitle'

/** A requirement as a form holds it; an offer has its property inside. */
export type RequirementValues = Typed<Omit<BrokerRequirementInput, 'offerDetails'>> & {
  offerDetails?: PropertyValues | null
}

const REQUIREMENT_NUMBERS = ['minBudget', 'maxBudget', 'minArea', 'maxArea']
const PROPERTY_NUMBERS = ['bhk', 'area', 'totalSalePrice', 'ratePerArea', 'securityDeposit']

const withNumbers = (values: object, names: string[]): Record<string, unknown> => {
  const typed = values as Record<string, unknown>
  return { ...typed, ...Object.fromEntries(names.map((name) => [name, formNumber(typed[name])])) }
}

/** What is wrong is said in the words of the first rule that is broken. */
function checked<T>(schema: z.ZodType<T>, values: unknown): T {
  const { data, error } = schema.safeParse(values)
  if (error) throw new Error(refusalOf(error))
  return data as T
}

/** Makes a valid record of what stands in a form, or throws what is wrong with it. */
export function prepareEntity(values: PropertyValues, requirement?: false): InventoryValues
export function prepareEntity(values: RequirementValues, requirement: true): BrokerRequirementValues
export function prepareEntity(values: PropertyValues | RequirementValues, requirement = false) {
  return requirement
    ? prepareRequirement(values as RequirementValues)
    : prepareProperty(values as PropertyValues)
}

function prepareRequirement(values: RequirementValues): BrokerRequirementValues {
  const { intent, title, notes, leadId, expectedRevision, offerDetails } = values
  if (intent === 'OFFER') {
    const property = prepareProperty(offerDetails ?? {})
    const offer = { ...offeredRequirement(property), ...contactOf(property) }
    return checked(brokerRequirementSchema, { ...offer, leadId, expectedRevision })
  }
  if (intent === 'UNKNOWN')
    return checked(brokerRequirementSchema, { intent, title, notes, expectedRevision })
  const demand = checked(brokerRequirementSchema, withNumbers(values, REQUIREMENT_NUMBERS))
  return { ...demand, title: currentTitle(demand) }
}

/** Whom to call about an offer: its owner, or whoever else has a phone. */
function contactOf({ ownerName, ownerPhone, contacts = [] }: InventoryValues) {
  if (ownerName || ownerPhone) return {}
  const reachable = contacts.filter(({ phone }) => phone)
  const person = reachable.find(({ role }) => role === 'OWNER') ?? reachable[0]
  return { contactName: person?.name, contactPhone: person?.phone }
}

function prepareProperty(values: PropertyValues): InventoryValues {
  const { rent, monthlyRent, details, contacts, purpose } = values
  const body = withNumbers(values, PROPERTY_NUMBERS)
  delete body.rent
  body.details = preparePropertyDetails(details ?? {})
  body.monthlyRent = formNumber(monthlyRent ?? (purpose === 'RENT' ? rent : null))
  if (Array.isArray(contacts))
    body.contacts = contacts.filter(({ name, phone, note }) =>
      [name, phone, note].some((text) => text?.trim()),
    )
  return checked(inventoryInputSchema, body)
}
