import { useEffect, useEffectEvent, useRef } from 'react'
import { onAppState } from '@/device/appState'
import { openUrl } from '@/device/openUrl'
import { readSetting, saveSetting } from '@/session/database'
import { showError } from '@/ui'

const SETTLED_MS = 400
/** Who is being called. Android may close the app during a long call. */
const KEY = 'call'
const keepCalled = (leadId: string) => void saveSetting(KEY, leadId).catch(() => {})

/** Opens the dialler; whoever comes back from a call is asked how it went. */
export function useAfterCall(leadId: string, onReturn: () => void) {
  const calling = useRef(false)
  const returned = useEffectEvent(onReturn)
  useEffect(() => {
    let isOpen = true
    let opening: ReturnType<typeof setTimeout> | undefined
    const ask = () => {
      calling.current = false
      keepCalled('')
      opening = setTimeout(returned, SETTLED_MS)
    }
    const stop = onAppState((foreground) => {
      if (foreground && calling.current) ask()
    })
    readSetting(KEY).then(
      (called) => {
        if (!isOpen || !called) return
        if (called === leadId) ask()
        // Whoever has gone on to another client is not asked weeks later.
        else keepCalled('')
      },
      () => {},
    )
    return () => {
      isOpen = false
      stop()
      clearTimeout(opening)
    }
  }, [leadId])
  return (url: string) => {
    calling.current = true
    keepCalled(leadId)
    openUrl(url).catch((error) => {
      calling.current = false
      keepCalled('')
      showError(error)
    })
  }
}
