import { useEffect, useState } from 'react'
import { inventoryDate } from '@/domain'

const EVERY = 15_000

/** Today's date in India; a screen left open over midnight notices. */
export function useIndiaDay(): string {
  const [day, setDay] = useState(() => inventoryDate())
  useEffect(() => {
    const timer = setInterval(() => setDay(inventoryDate()), EVERY)
    return () => clearInterval(timer)
  }, [])
  return day
}
