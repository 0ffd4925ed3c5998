import {
  conversationMessageTime,
  futureConnectDate,
  initials,
  inventoryDateFilter,
  inventoryFilterDay,
  leadDialUrl,
  renderTemplate,
  slugify,
  timeAgo,
  whatsappComposerMode,
  whatsappLink,
} from './time'

const HOUR = 3600
const DAY = 24 * HOUR

test.each([
  [-HOUR, 'just now'],
  [59, 'just now'],
  [60, '1m ago'],
  [HOUR - 1, '59m ago'],
  [HOUR, '1h ago'],
  [DAY, '1d ago'],
  [29 * DAY, '29d ago'],
  [30 * DAY, '1mo ago'],
  [359 * DAY, '11mo ago'],
  [360 * DAY, '1y ago'],
])('%p seconds ago is %p', (seconds, text) => {
  const now = Date.UTC(2024, 2, 5)
  expect(timeAgo(new Date(now - seconds * 1000), now)).toBe(text)
})

test.each([
  ['2024-03-04T18:29:00Z', '4 Mar · 11:59 pm'],
  ['2024-03-04T18:31:00Z', '12:01 am'],
  ['2024-03-05T06:37:00Z', '12:07 pm'],
  ['2023-09-05T11:37:00Z', '5 Sept · 5:07 pm'],
  ['yesterday', ''],
  [null, ''],
])('a message of %p shows %p', (instant, text) => {
  expect(conversationMessageTime(instant, '2024-03-05T10:00:00Z')).toBe(text)
})

test('a day of the filter covers the day in India', () => {
  expect(inventoryDateFilter('2024-03-05')).toBe('2024-03-04T18:30:00.000Z')
  expect(inventoryDateFilter('2024-03-05', true)).toBe('2024-03-05T18:29:59.999Z')
  for (const day of ['2024-02-29', '1999-12-31']) {
    expect([false, true].map((end) => inventoryFilterDay(inventoryDateFilter(day, end)))).toEqual([day, day])
  }
  for (const day of ['2024-3-5', '2023-02-29', '2024-04-31', '2024-13-01', ''])
    expect(inventoryDateFilter(day)).toBe('')
  expect(inventoryFilterDay('soon')).toBe('')
})

test('a suggested time counts only while it lies ahead', () => {
  const ahead = new Date(Date.now() + 60_000)
  expect(futureConnectDate(ahead.toISOString())).toEqual(ahead)
  expect([new Date(Date.now() - 60_000), 'soon', null].map(futureConnectDate)).toEqual([null, null, null])
})

test.each([
  ['98765 43210', 'tel:+919876543210'],
  ['+91-98765-43210', 'tel:+919876543210'],
  ['(0124) 456-7890', 'tel:01244567890'],
  ['98765/43210', null],
  ['12345', null],
  ['', null],
])('%p is dialled as %p', (phone, link) => {
  expect(leadDialUrl(phone)).toBe(link)
})

const ready = {
  canSend: true,
  blocked: false,
  phone: '9876543210',
  connected: true,
  windowOpen: true,
  preferDraft: false,
}

test.each([
  [{}, 'send'],
  [{ leadPhone: '+91 98765 43210' }, 'send'],
  [{ windowOpen: false }, 'draft'],
  [{ preferDraft: true }, 'draft'],
  [{ leadPhone: '9876543211' }, 'unavailable'],
  [{ phone: '0124 4567890' }, 'unavailable'],
  [{ phone: null, blocked: true }, 'read-only'],
])('the composer with %j: %s', (change, mode) => {
  expect(whatsappComposerMode({ ...ready, ...change })).toBe(mode)
})

test.each([
  ['Visit at {{1}} on {{ 2 }}{{3}}', 'Visit at Sector 45 on Monday'],
  ['{{ a.b }}|{{zero.b}}|{{zero}}|{{no}}', '0||0|false'],
  ['{{constructor}}{{a.toString}}{{1.length}}', ''],
  ['{{ a b }} {1} {{}}', '{{ a b }} {1} {{}}'],
  ['{{price}}', '$& $1'],
])('template %p gives %p', (template, text) => {
  const data = { 1: 'Sector 45', 2: 'Monday', a: { b: 0 }, zero: 0, no: false, price: '$& $1' }
  expect(renderTemplate(template, data)).toBe(text)
})

test('slugs, initials and links from any text', () => {
  expect([slugify('Café & Bar, Sector 45'), slugify('सेक्टर'), slugify('a'.repeat(100))]).toEqual([
    'cafe-and-bar-sector-45',
    '',
    'a'.repeat(80),
  ])
  expect(['green valley homes', '', '   ', '😀 team'].map(initials)).toEqual(['GV', '?', '', '😀T'])
  expect(whatsappLink('98765 43210', 'नमस्ते \ud83d')).toBe(
    'https://wa.me/919876543210?text=%E0%A4%A8%E0%A4%AE%E0%A4%B8%E0%A5%8D%E0%A4%A4%E0%A5%87%20%EF%BF%BD',
  )
})
