import { useRoute } from 'expo-router'
import { useState } from 'react'

/** Another number whenever a link opens the page, also the same link again. As a key it starts the page afresh. */
export function useOpening(): number {
  const { params } = useRoute()
  const [last, setLast] = useState({ params, count: 0 })
  if (last.params === params) return last.count
  const next = { params, count: last.count + 1 }
  setLast(next)
  return next.count
}
