import { leadEnquiryOverview } from './enquiryOverview'
import type { LeadEnquiry } from './records'
import { parseRentalQuery, type RentalQuery } from './rentalQuery'

const NO_CRITERIA: RentalQuery = {
  bedrooms: [],
  minBudget: null,
  maxBudget: null,
  furnishing: null,
  types: [],
  localityText: null,
  command: null,
  isSearch: true,
}

test.each<[message: string, result: Partial<RentalQuery>]>([
  [
    '2BHK semi-furnished sec 57 under 25k',
    { bedrooms: [2], maxBudget: 25_000, furnishing: 'SEMI_FURNISHED', localityText: 'Sector 57' },
  ],
  // Repeated and implausible numbers are left out.
  ['3 bhk / 2 bhk / 3 bed, 10 bhk', { bedrooms: [3, 2] }],
  ['1rk', { bedrooms: [1], types: ['STUDIO'] }],
  ['house', { types: ['INDEPENDENT_HOUSE', 'VILLA'] }],
  ['co-living near mg  road', { types: ['PG'], localityText: 'Mg Road' }],
  ['looking for a flat', {}],
  ['किराये पर घर' /* A house for rent */, {}],
  ['सेक्टर 45a में घर' /* A house in Sector 45a */, { localityText: 'Sector 45A' }],
  // A sector takes precedence over other localities.
  ['flat near dlf phase-2, sec-57', { localityText: 'Sector 57' }],
  ['flat on golf course extension road', { localityText: 'Golf Course Extension Road' }],
  ['flat in south city near the park', { localityText: 'South City' }],
  ['Hi', { command: 'help', isSearch: false }],
  ['Alert  on', { command: 'alert', isSearch: false }],
  // A command must be the whole message.
  ['Hi!', { isSearch: false }],
  ['hi 2bhk', { bedrooms: [2] }],
])('%s', (message, result) => {
  expect(parseRentalQuery(message)).toEqual({ ...NO_CRITERIA, ...result })
})

test.each<[message: string, minBudget: number | null, maxBudget: number | null]>([
  ['15-25k', 15_000, 25_000],
  ['15000 to 25000', 15_000, 25_000],
  ['15 से 25 hazaar' /* 15 to 25 thousand */, 15_000, 25_000],
  ['1-1.5 lakh', 100_000, 150_000],
  // The first range counts, even if it is no budget.
  ['2-3 bhk under 20k', null, null],
  ['2.5k', null, 2500],
  ['15 hazaar', null, 15_000],
  ['rs 25,000', null, 25_000],
  // A number without a unit or a word such as "under" counts only if it has no comma.
  ['25,000', null, null],
  // Too high for a rent.
  ['budget 60 lakh', null, null],
  ['sector 45 15000', null, 15_000],
  ['sector 1234', null, null],
  ['2 lifts, 3 km', null, null],
  ['2 lifts, 30 तक', null, null],
])('the budget in "%s"', (message, minBudget, maxBudget) => {
  expect(parseRentalQuery(message)).toMatchObject({ minBudget, maxBudget })
})

test.each<[title: string, lead: LeadEnquiry, location: string, summary: string]>([
  [
    'its own requirement',
    {
      notes: '1 bhk in manesar',
      requirement: {
        purpose: 'RENT',
        bedrooms: [2, 3],
        furnishing: 'SEMI_FURNISHED',
        maxBudget: 3_500_000,
        localityNames: ['Sector 56', 'Sector 57'],
      },
    },
    'Sector 56, Sector 57',
    'Rent · 2/3 BHK · Semi Furnished · ≤ ₹35 L',
  ],
  ['notes', { notes: '3bhk furnished in sushant lok 1' }, 'Sushant Lok 1', '3 BHK · Fully Furnished'],
  [
    'the listing asked about',
    { listing: { bedrooms: 2, furnishing: 'UNFURNISHED', locality: { name: 'Palam Vihar' } } },
    'Palam Vihar',
    '2 BHK · Unfurnished',
  ],
  ['nothing', { requirement: null, notes: null }, '', ''],
])('the overview of a lead with %s', (_, lead, location, summary) => {
  expect(leadEnquiryOverview(lead)).toEqual({ location, summary })
})
