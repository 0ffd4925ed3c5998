/** The numbers of a home; the last one stands in the rows of a register. */
export const HOME_NUMBERS = [
  'bhk',
  'area',
  'monthlyRent',
  'rent',
  'totalSalePrice',
  'ratePerArea',
  'securityDeposit',
  'areaSqft',
]

/**
 * For `JSON.parse`. Servers tell the numbers of a home as numbers or as texts, "42000.00", as a database keeps its
 * decimals. Every reply is read with this, so that the app knows numbers only.
 */
export const homeNumber = (key: string, value: unknown): unknown =>
  typeof value === 'string' && HOME_NUMBERS.includes(key) && /^\d+(\.\d+)?$/.test(value)
    ? Number(value)
    : value
