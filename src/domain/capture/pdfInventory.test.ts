import type { z } from 'zod'
import {
  PDF_BULK_LIMIT,
  pdfInventoryBulkPreview,
  pdfInventoryFields,
  pdfInventoryFilters,
  pdfInventoryUpdate,
} from './pdfInventory'

const expectedUpdatedAt = '2026-03-05T10:00:00.123Z'
const change = { field: 'review', value: 'SAVED' }
const phones = (count: number) => Array.from({ length: count }, (_, index) => `+91981001234${index}`)
const ids = (count: number, length = 1) => ({ mode: 'ids', ids: Array(count).fill('x'.repeat(length)) })

test.each<[string, z.ZodType, object]>([
  [
    'eight contacts and the largest area',
    pdfInventoryFields,
    { contacts: phones(8), areaSqft: 1_000_000_000, monthlyRent: null },
  ],
  ['the maximum number of rows', pdfInventoryBulkPreview, { selection: ids(PDF_BULK_LIMIT, 100), change }],
  ['a review', pdfInventoryUpdate, { expectedUpdatedAt, reviewed: true }],
])('%s: accepted', (_, schema, value) => {
  expect(schema.safeParse(value).success).toBe(true)
})

test.each<[string, z.ZodType, object]>([
  ['nine contacts', pdfInventoryFields, { contacts: phones(9) }],
  ['a contact without its country code', pdfInventoryFields, { contacts: ['9810012345'] }],
  ['a contact with blanks', pdfInventoryFields, { contacts: ['+91 98100 12345'] }],
  ['too large an area', pdfInventoryFields, { areaSqft: 1_000_000_001 }],
  ['an infinite area', pdfInventoryFields, { areaSqft: Number.POSITIVE_INFINITY }],
  ['an unset availability', pdfInventoryFields, { availability: null }],
  ['page 0', pdfInventoryFilters, { page: '0' }],
  ['a page above the maximum', pdfInventoryFilters, { page: '10001' }],
  ['a negative rent', pdfInventoryFilters, { minRent: '-1' }],
  ['no rows', pdfInventoryBulkPreview, { selection: ids(0), change }],
  ['too many rows', pdfInventoryBulkPreview, { selection: ids(PDF_BULK_LIMIT + 1), change }],
  ['too long an id', pdfInventoryBulkPreview, { selection: ids(1, 101), change }],
  [
    'marking rows as duplicates',
    pdfInventoryBulkPreview,
    { selection: ids(1), change: { field: 'review', value: 'DUPLICATE' } },
  ],
  ['a review without a version', pdfInventoryUpdate, { reviewed: true }],
  ['a version in local time', pdfInventoryUpdate, { expectedUpdatedAt: '2026-03-05T15:30:00+05:30' }],
])('%s: refused', (_, schema, value) => {
  expect(schema.safeParse(value).success).toBe(false)
})

test('texts are trimmed before the length check', () => {
  const address = 'x'.repeat(300)
  expect(pdfInventoryFields.parse({ address: `     ${address}     ` })).toEqual({ address })
})

test('filters are parsed from query parameters', () => {
  expect(pdfInventoryFilters.parse({ minRent: '25000', maxRent: '' })).toEqual({ page: 1, minRent: 25_000 })
})

test('a bulk change of all rows that match the filters ignores their page', () => {
  const filtered = { selection: { mode: 'filtered', filters: { page: '3', sector: '45' } }, change }
  expect(pdfInventoryBulkPreview.parse(filtered).selection).toEqual({
    mode: 'filtered',
    filters: { sector: '45' },
  })
})
