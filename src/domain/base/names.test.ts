import { initials, slugify } from './names'

test('slugs and initials of any name', () => {
  expect([slugify('Café & Bar, Sector 45'), slugify('सेक्टर'), slugify('a'.repeat(100))]).toEqual([
    'cafe-and-bar-sector-45',
    '',
    'a'.repeat(80),
  ])
  expect(['green valley homes', '', '   ', '😀 team'].map(initials)).toEqual(['GV', '?', '', '😀T'])
})
