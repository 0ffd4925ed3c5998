import { useEffect, useEffectEvent, useRef } from 'react'
import { onAppState } from '@/device/appState'
import { openUrl } from '@/device/openUrl'
import { showError } from '@/ui'

const SETTLED_MS = 400

/** Opens the dialler; whoever comes back from a call is asked how it went. */
export function useAfterCall(onReturn: () => void) {
  const calling = useRef(false)
  const returned = useEffectEvent(onReturn)
  useEffect(() => {
    let opening: ReturnType<typeof setTimeout> | undefined
    const stop = onAppState((foreground) => {
      if (!foreground || !calling.current) return
      calling.current = false
      opening = setTimeout(returned, SETTLED_MS)
    })
    return () => {
      stop()
      clearTimeout(opening)
    }
  }, [])
  return (url: string) => {
    calling.current = true
    openUrl(url).catch((error) => {
      calling.current = false
      showError(error)
    })
  }
}
