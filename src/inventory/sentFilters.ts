import { amountOf, INVENTORY_FILTER_LABELS, wordsToFind } from '@/domain'

const TYPED_AMOUNTS = ['minBudget', 'maxBudget', 'minArea', 'maxArea', 'minRate', 'maxRate']

/** The filters as the server reads them: people type amounts as they write them. */
export function sentFilters(filters: Record<string, string | undefined>): Record<string, string | undefined> {
  const amounts = TYPED_AMOUNTS.filter((key) => filters[key]).map((key) => {
    const amount = amountOf(INVENTORY_FILTER_LABELS[key] ?? key, filters[key])
    return [key, amount === null ? '' : String(amount)]
  })
  const search = filters.search && wordsToFind(filters.search)
  return { ...filters, ...(search && { search }), ...Object.fromEntries(amounts) }
}
