import { useState } from 'react'
import { inventoryUnitLimit } from '@/domain'

/** A unit's card keeps its key when one above it goes, and with the key its open photos and messages. */
export function useUnitKeys() {
  const [keys, setKeys] = useState(() => Array.from({ length: inventoryUnitLimit }, (_, index) => index))
  return {
    keys,
    removeKey: (index: number) => setKeys((now) => [...now.toSpliced(index, 1), Math.max(...now) + 1]),
  }
}
