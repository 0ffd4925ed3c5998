import type { Furnishing, PropertyType } from '../base/enums'

/** What a tenant or buyer looks for; a budget of 0 and an empty list say nothing. */
export type MatchRequirement = {
  bedrooms?: readonly number[] | null
  minBudget?: number | null
  maxBudget?: number | null
  localityIds?: readonly string[] | null
  propertyTypes?: readonly PropertyType[] | null
  furnishing?: Furnishing | null
}

export type MatchListing = {
  bedrooms?: number | null
  price?: number | null
  localityId?: string | null
  propertyType?: PropertyType | null
  furnishing?: Furnishing | null
}

/** How far above the highest budget a price may lie and still match. */
export const BUDGET_STRETCH = 1.1
const BUDGET_FLOOR = 0.8

// In paise, because 20000 * 1.1 is a little more than 22000 and other budgets come out a little less.
const paise = (rupees: number) => Math.round(rupees * 100)

const lists = <T>(wanted: readonly T[] | null | undefined, value: T | null | undefined) =>
  value != null && !!wanted?.includes(value)

const accepts = <T>(wanted: readonly T[] | null | undefined, value: T | null | undefined) =>
  !wanted?.length || lists(wanted, value)

export function isRequirementMatch(requirement: MatchRequirement, listing: MatchListing): boolean {
  const { minBudget, maxBudget, furnishing } = requirement
  if (!accepts(requirement.bedrooms, listing.bedrooms)) return false
  if (listing.price != null) {
    if (maxBudget && paise(listing.price) > paise(maxBudget * BUDGET_STRETCH)) return false
    if (minBudget && paise(listing.price) < paise(minBudget * BUDGET_FLOOR)) return false
  }
  if (!accepts(requirement.localityIds, listing.localityId)) return false
  if (!accepts(requirement.propertyTypes, listing.propertyType)) return false
  // Only a fully furnished home is a firm wish; the rest can be arranged.
  return furnishing !== 'FULLY_FURNISHED' || !listing.furnishing || listing.furnishing === furnishing
}

/** Orders the listings that match: 50 to 100. */
export function requirementMatchScore(requirement: MatchRequirement, listing: MatchListing): number {
  let score = lists(requirement.localityIds, listing.localityId) ? 70 : 50
  if (requirement.maxBudget && listing.price != null && listing.price <= requirement.maxBudget) score += 15
  if (lists(requirement.bedrooms, listing.bedrooms)) score += 10
  if (requirement.furnishing && listing.furnishing === requirement.furnishing) score += 5
  return Math.min(score, 100)
}
