import { useEffect } from 'react'
import type { SearchMode } from './SearchHeader'
import type { SearchFilters } from './searchFilters'

type Search = {
  /** What the page was opened with. */
  asked: string
  filters: SearchFilters
  words: string
  mode: SearchMode
}

let visitors: Search | undefined

/** Signing in makes every page anew. Whoever does it in the middle of a search goes on from there. */
export const takeVisitorsSearch = (isSignedIn: boolean, asked: string): Search | undefined =>
  isSignedIn && visitors?.asked === asked ? visitors : undefined

export function useVisitorsSearch(isSignedIn: boolean, search: Search) {
  useEffect(() => {
    visitors = isSignedIn ? undefined : search
  })
}
