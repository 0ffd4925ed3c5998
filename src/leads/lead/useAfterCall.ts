import { useEffect, useEffectEvent } from 'react'
import { onAppState } from '@/device/appState'
import { openUrl } from '@/device/openUrl'
import { readSetting, saveSetting } from '@/session/database'
import { showError } from '@/ui'

const SETTLED_MS = 400
/** Who is being called. Android may close the app during a long call. */
const KEY = 'call'
let called = ''
function keepCalled(leadId: string) {
  called = leadId
  saveSetting(KEY, leadId).catch(() => {})
}

/** How the call went is written down: nobody needs to be asked. In a browser the page stays open during it. */
export const endCall = () => keepCalled('')

/** Opens the dialler; whoever comes back from a call is asked how it went. */
export function useAfterCall(leadId: string, onReturn: () => void) {
  const returned = useEffectEvent(onReturn)
  useEffect(() => {
    let isOpen = true
    let opening: ReturnType<typeof setTimeout> | undefined
    const ask = () => {
      keepCalled('')
      opening = setTimeout(returned, SETTLED_MS)
    }
    const stop = onAppState((foreground) => {
      if (foreground && called === leadId) ask()
    })
    readSetting(KEY).then(
      (kept) => {
        if (!isOpen || !kept) return
        if (kept === leadId) ask()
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
    keepCalled(leadId)
    openUrl(url).catch((error) => {
      keepCalled('')
      showError(error)
    })
  }
}
