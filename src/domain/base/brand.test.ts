import { errorOrigin, floorLabel } from './brand'

test.each([
  [null, 'Floor not recorded'],
  ['', 'Floor not recorded'],
  ['0', 'Ground floor'],
  ['TOP', 'Top floor'],
  ['3', '3rd floor'],
  ['21', '21th floor'],
  ['LOWER_GROUND', 'LOWER GROUND'],
  ['gf', 'gf'],
])('floor %p reads %p', (floor, label) => {
  expect(floorLabel(floor)).toBe(label)
})

test('only a stack wholly inside an extension is foreign', () => {
  const extension = 'Error: x\n  at f (chrome-extension://abc/a.js:1:1)'
  expect(errorOrigin(extension)).toBe('BROWSER_EXTENSION')
  expect(errorOrigin(`${extension}\n  at g (https://example.com/b.js:1:1)`)).toBe('FIRST_PARTY')
  expect(errorOrigin('Error: chrome-extension://abc')).toBe('FIRST_PARTY')
})
