import { responseTime } from './responseTime'

test.each([
  [null, '—'],
  [0, '0 min'],
  [59, '59 min'],
  // Hours and days, rounded.
  [60, '1 घंटे'],
  [90, '2 घंटे'],
  [1440, '1 दिन'],
])('%p minutes are %s', (minutes, text) => {
  expect(responseTime(minutes)).toBe(text)
})
