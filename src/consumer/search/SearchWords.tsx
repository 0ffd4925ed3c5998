import { useEffect, useState } from 'react'
import { SearchField, useDebounced } from '@/ui'

type SearchWordsProps = {
  /** What stands there at first; a new `key` writes it afresh. */
  start: string
  onType: () => void
  /** The words, once they rest. */
  onWords: (words: string) => void
}

/** Keeps its text to itself, so that nothing else is drawn while people type. */
export function SearchWords({ start, onType, onWords }: SearchWordsProps) {
  const [text, setText] = useState(start)
  const words = useDebounced(text)
  useEffect(() => onWords(words), [words, onWords])
  return (
    <SearchField
      value={text}
      onChange={(next) => {
        setText(next)
        onType()
      }}
      placeholder="Sector, society, project…"
      maxLength={120}
      containerStyle={{ flex: 1, minWidth: 0 }}
    />
  )
}
