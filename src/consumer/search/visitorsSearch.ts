import { useEffect } from 'react'
import type { NativeScrollEvent } from 'react-native'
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
/** How far down the results. */
let offset = 0

/** Signing in makes every page anew. Whoever does it in the middle of a search goes on from there. */
export function takeVisitorsSearch(isSignedIn: boolean, asked: string) {
  const begun = isSignedIn && visitors?.asked === asked ? { ...visitors, offset } : undefined
  // The new list stands at its top.
  offset = 0
  return begun
}

export function useVisitorsSearch(isSignedIn: boolean, search: Search) {
  useEffect(() => {
    visitors = isSignedIn ? undefined : search
  })
}

export function noteOffset({ contentOffset, layoutMeasurement }: NativeScrollEvent) {
  // A list behind another page may say that it stands at its top.
  if (layoutMeasurement.height) offset = contentOffset.y
}
