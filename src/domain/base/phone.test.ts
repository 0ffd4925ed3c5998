import { maskPhone, normalizeIndianPhone, phoneForWhatsApp } from './phone'

test.each([
  ['98765 43210', '+919876543210'],
  ['098765-43210', '+919876543210'],
  ['+91 98765 43210', '+919876543210'],
  ['919876543210', '+919876543210'],
  ['0091 98765 43210', '+919876543210'],
  ['+1 (415) 555-0100', '+14155550100'],
  ['5876543210', null],
  ['+12345', null],
  ['+98765+43210', null],
  ['9198765+4321', null],
  ['९८७६५४३२१०', null],
  ['', null],
  [undefined, null],
])('%p is the number %p', (typed, number) => {
  expect(normalizeIndianPhone(typed)).toBe(number)
})

test('WhatsApp gets digits only, also for a landline', () => {
  expect(phoneForWhatsApp('98765 43210')).toBe('919876543210')
  expect(phoneForWhatsApp('(0124) 456-7890')).toBe('01244567890')
})

test.each([
  ['9876543210', '+91 98XXXXXX10'],
  ['+91 98765 43210', '+91 98XXXXXX10'],
  ['+1 415 555 0100', '+1 41XXXXXX00'],
  ['12345', '12345'],
  [null, ''],
])('%p is masked as %p', (phone, masked) => {
  expect(maskPhone(phone)).toBe(masked)
})
