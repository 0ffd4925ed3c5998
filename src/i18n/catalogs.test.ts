import { execFileSync } from 'node:child_process'
import type { Catalog } from '@/domain'
import { faults, isWanted, languageCodes } from '../../scripts/catalogs/rules'
import { catalogs } from './catalogs'
import { finishingHindi } from './finishingHindi'

let shown: string[] = []
let unmarked: string[] = []
beforeAll(() => {
  const source = execFileSync('node', ['scripts/catalogs/collect.mjs'], { maxBuffer: 1e8, encoding: 'utf8' })
  ;({ texts: shown, unmarked } = JSON.parse(source))
}, 120_000)

test("people's own words are shown through `written`, else they would be translated", () => {
  expect(unmarked).toEqual([])
})

describe.each(languageCodes)('the texts in "%s"', (code) => {
  const entries: Catalog = catalogs[code]!()

  test('keep to the rules, in the order of their keys', () => {
    const wrong = Object.entries(entries).flatMap(([source, value]) =>
      faults(code, source, value).map((fault) => `${source} -> ${value}: ${fault}`),
    )
    expect(wrong).toEqual([])
    expect(Object.keys(entries)).toEqual(Object.keys(entries).sort())
  })

  test('lack none that the app shows (npm run catalogs missing CODE)', () => {
    const known = code === 'hi' ? { ...entries, ...finishingHindi } : entries
    expect(shown.filter((text) => isWanted(code, text) && !known[text])).toEqual([])
  })
})
