import type { InventoryInput } from '@/domain'
import {
  ACRE,
  AMOUNT,
  AMOUNT_UNIT,
  all,
  any,
  firstOf,
  PHONE,
  PRICE,
  type Purpose,
  rupees,
  TO_AMOUNT,
} from './words'

const PER_AREA = `(?:per|pr\\.?|/)\\s*(acre|${ACRE}|sq\\.?\\s*(?:ft|yd|m)|yards?|yds?|gaj|गज)`
const AREA_UNITS = [
  [any('acre', ACRE), 'ACRE'],
  [/y|gaj|गज/i, 'SQ_YD'],
  [/m$/i, 'SQ_M'],
  [/./, 'SQ_FT'],
] as const

const RENT = 'rent|किराया|रेंट'
const ON_OFFER = '\\b(?:for|on)\\s{1,3}'
const NAMED_RENT = `(?<![a-z]|${ON_OFFER})rent|किराया|रेंट`
/** "For rent" is a heading, and the next line often begins with the flat's number. */
const MORE_THAN_AMOUNT = /\n(?=[^\S\n]*\S+[^\S\n]+\S)/g
// "Rented @ 1.8 lakh" is what the tenant pays.
const AT = '(?<!\\b(?:rent|leas)[^\\n,.;@]{0,20})@'
const ASKED = `ask|asking|demand|price|${PRICE}`
const SALE = `${ASKED}|${AT}`
const LEAST_SALE_PRICE = 100_000

const AMOUNT_PER_AREA = `${AMOUNT}\\s*(?:/-\\s*)?\\(?${PER_AREA}`
const RATE = any(`(?:${SALE})${TO_AMOUNT}${AMOUNT_PER_AREA}`)
const BEFORE_RATE = any(PER_AREA)

const SIDE_COST = `(?:security|deposit|advance|maintenance)\\b(?!${TO_AMOUNT}\\d)`
/** What is no price of the whole, wherever it stands: a rate, or the second amount of "45k rent 90k security". */
const OTHER_AMOUNTS = [
  PHONE,
  all(AMOUNT_PER_AREA),
  all(`(?=\\d)(?<=\\d\\s*(?:${AMOUNT_UNIT})\\s*(?:${RENT})\\s*)${AMOUNT}\\s*${SIDE_COST}`),
]
const withoutOthers = (text: string) => OTHER_AMOUNTS.reduce((rest, other) => rest.replace(other, '·'), text)

/** The first amount behind one of the labels that is at least so much. */
function labelled(text: string, labels: string, least = 0): number | null {
  for (const [, digits = '', unit] of text.matchAll(all(`(?:${labels})${TO_AMOUNT}${AMOUNT}`))) {
    const amount = rupees(digits, unit)
    if (amount && amount >= least) return amount
  }
  return null
}

type Prices = Pick<InventoryInput, 'monthlyRent' | 'totalSalePrice' | 'ratePerArea' | 'rateAreaUnit'>
const NO_PRICES = { monthlyRent: null, totalSalePrice: null, ratePerArea: null, rateAreaUnit: null }

/** What can't be read for certain is left to the reviewer. */
export function pricesOf(text: string, purpose: Purpose): Prices {
  const plain = withoutOthers(text)
  if (purpose === 'RENT') {
    const monthlyRent =
      labelled(plain, NAMED_RENT) ?? labelled(plain.replace(MORE_THAN_AMOUNT, '·'), `(?<=${ON_OFFER})rent`)
    return { ...NO_PRICES, monthlyRent }
  }
  if (purpose !== 'SALE') return NO_PRICES

  const [, digits = '', unit, area] = RATE.exec(text) ?? []
  if (area)
    return { ...NO_PRICES, ratePerArea: rupees(digits, unit, 1), rateAreaUnit: firstOf(area, AREA_UNITS) }
  // "Per acre" may stand before its amount.
  const [, areaBefore] = BEFORE_RATE.exec(plain) ?? []
  // An "@" may stand before what the tenant pays, too: a word counts more, also behind it.
  const price = labelled(plain, ASKED, LEAST_SALE_PRICE) ?? labelled(plain, AT, LEAST_SALE_PRICE)
  return areaBefore
    ? { ...NO_PRICES, ratePerArea: price, rateAreaUnit: firstOf(areaBefore, AREA_UNITS) }
    : { ...NO_PRICES, totalSalePrice: price }
}

const BUDGET = any(`budget${TO_AMOUNT}${AMOUNT}(?:\\s*(?:to|-|–)\\s*(?:₹\\s*)?${AMOUNT})?`)

/** In "40 to 60 lakh" the unit counts for both. */
export function budgetOf(text: string) {
  const [, low = '', lowUnit, high = low, highUnit] = BUDGET.exec(withoutOthers(text)) ?? []
  const minBudget = rupees(low, lowUnit) ?? rupees(low, highUnit)
  const maxBudget = rupees(high, highUnit) ?? rupees(high, lowUnit)
  // In "80 to 1.2 crore" it doesn't.
  return Number(minBudget) > Number(maxBudget)
    ? { minBudget: null, maxBudget: null }
    : { minBudget, maxBudget }
}
