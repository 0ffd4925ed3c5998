import { useEffect, useState } from 'react'
import { readBytes } from './files'

/** A browser shows none of our files by their URI: its content gets an address for as long as it is shown. */
export function useFileAddress(uri: string): string {
  const [shown, setShown] = useState({ uri: '', address: '' })
  useEffect(() => {
    if (!uri.startsWith('file:')) return
    let address = ''
    let isOpen = true
    readBytes(uri).then(
      (bytes) => {
        if (!isOpen) return
        address = URL.createObjectURL(new Blob([bytes]))
        setShown({ uri, address })
      },
      () => {},
    )
    return () => {
      isOpen = false
      URL.revokeObjectURL(address)
    }
  }, [uri])
  if (!uri.startsWith('file:')) return uri
  return shown.uri === uri ? shown.address : ''
}
