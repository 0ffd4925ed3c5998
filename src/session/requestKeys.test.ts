import { requestKeys, type Unanswered } from './requestKeys'

test('a press has the keys of the one before while it does the same, and soon', () => {
  const clock = jest.spyOn(Date, 'now').mockReturnValue(0)
  const unanswered: Unanswered = new Map()
  const press = (...contents: string[]) => contents.map(requestKeys(unanswered).of)
  const first = press('photo', 'record')
  clock.mockReturnValue(500_000)
  expect(press('photo')).toEqual(first.slice(0, 1))
  clock.mockReturnValue(1_000_000)
  const again = press('photo', 'record', 'note')
  expect(again.slice(0, 2)).toEqual(first)

  clock.mockReturnValue(2_000_000)
  const later = press('photo')
  press('note')
  expect(new Set([...again, ...later, ...press('photo')]).size).toBe(5)
})

test('what another page may have undone since is done anew, and what it created is there once', () => {
  const pages = { connection: new Map(), connect: new Map() } satisfies Record<string, Unanswered>
  const press = (page: keyof typeof pages, content: string) => requestKeys(pages[page]).of(content)
  const ended = press('connection', 'DELETE /connection')
  expect(press('connection', 'DELETE /connection')).toBe(ended)
  const begun = press('connect', 'POST /connection')
  expect(press('connection', 'DELETE /connection')).not.toBe(ended)
  expect(press('connect', 'POST /connection')).toBe(begun)
})
