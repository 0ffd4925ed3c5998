import {
  canonicalInventorySector,
  inventoryDate,
  inventoryDateLabel,
  inventoryFolderDefaults,
  inventoryMonth,
  inventoryMonthLabel,
  inventoryMonthSchema,
  inventoryRoomFolder,
  missingInventoryFolderFields,
  surveySectors,
} from './inventoryDates'

test('days and months turn at midnight in India', () => {
  expect(inventoryDate(new Date('2025-03-31T18:29:59Z'))).toBe('2025-03-31')
  expect(inventoryDate(new Date('2025-03-31T18:30:00Z'))).toBe('2025-04-01')
  expect(inventoryMonth(new Date('2025-12-31T18:30:00Z'))).toBe('2026-01')
  expect(inventoryDateLabel('2025-03-05')).toBe('5 Mar 2025')
  expect(inventoryMonthLabel('2025-03')).toBe('March 2025')
  for (const month of ['2025-13', '1899-05', '2025-00'])
    expect(inventoryMonthSchema.safeParse(month).error?.issues[0]?.message).toBe('Choose a year and month')
})

describe('facts needed before a record may be listed', () => {
  const full = {
    sector: 'Sector 45',
    houseNo: '12',
    purpose: 'RENT',
    category: 'RESIDENTIAL',
    propertyType: 'APARTMENT',
    roomKind: 'BHK',
    bhk: '3',
    furnishing: 'UNFURNISHED',
    area: 900,
    areaUnit: 'SQ_FT',
    rent: 20000,
  }
  test.each<[object, string[]]>([
    [{}, []],
    [
      { roomKind: null, furnishing: '', area: '0', rent: null },
      ['Room configuration', 'Furnishing', 'Area and unit', 'Monthly rent'],
    ],
    [{ category: 'PLOT', roomKind: null, furnishing: null }, []],
    [{ category: 'COMMERCIAL', roomKind: null, furnishing: null }, ['Furnishing']],
    [{ propertyType: 'BUILDER_FLOOR', floor: ' ' }, ['Floor or unit']],
    [{ purpose: 'SALE' }, ['Total sale price']],
    [{ purpose: null }, ['Transaction']],
    [{ monthlyRent: 0 }, ['Monthly rent']],
  ])('%j lacks %j', (change, missing) => {
    expect(missingInventoryFolderFields({ ...full, ...change })).toEqual(missing)
  })
})

test.each([
  [{ propertyType: 'APARTMENT', roomKind: 'BHK', bhk: 3 }, 'TYPE:APARTMENT'],
  [{ propertyType: 'OFFICE' }, 'TYPE:OFFICE'],
  [{ propertyType: 'STUDIO', roomKind: 'STUDIO' }, 'STUDIO'],
  [{ bhk: 2 }, 'BHK:2'],
  [{}, 'OTHER'],
])('%j lies in the folder %s', (record, folder) => {
  expect(inventoryRoomFolder(record)).toBe(folder)
})

test.each([
  ['BHK:3', null, { roomKind: 'BHK', bhk: 3, category: 'RESIDENTIAL' }],
  ['BHK:101', null, {}],
  ['RK', 'ANY', { roomKind: 'RK', category: 'RESIDENTIAL' }],
  ['TYPE:FARMHOUSE', 'SEMI_FURNISHED', { propertyType: 'FARMHOUSE', furnishing: 'SEMI_FURNISHED' }],
  ['TYPE:CASTLE', null, {}],
])('a record made in %s, %s starts with %j', (room, furnishing, defaults) => {
  expect(inventoryFolderDefaults(room, furnishing)).toEqual(defaults)
})

test('sectors are sorted by their numbers', () => {
  expect(surveySectors(['Sector 100', 'Sector 9', 'Sector 27'])).toEqual([
    'Sector 9',
    'Sector 27',
    'Sector 100',
  ])
})

test.each([
  ['sec-045', 'Sector 45'],
  [' SECTOR  10a part 02 ', 'Sector 10A/2'],
  ['Sector 15-2.', 'Sector 15/2'],
  ['15 / 2', 'Sector 15/2'],
  ['10a2', 'Sector 10A/2'],
  ['sector 15part2', 'Sector 15/2'],
  ['Golf  Course Road', 'Golf Course Road'],
  ['12200', '12200'],
  ['122001', '122001'],
  ['Sector 45 part', 'Sector 45 part'],
])('the sector %j is %j', (typed, canonical) => {
  expect(canonicalInventorySector(typed)).toBe(canonical)
})
