import { useRootNavigationState, useUnstableGlobalHref } from 'expo-router'
import { useEffect } from 'react'
import { onAppState } from '@/device/appState'
import { navigate, setOpenPage } from '@/device/navigation'
import { sharedItems } from '@/device/sharedContent'
import { keepLastPage } from './lastPage'

/** The shares that somebody was led to: whoever leaves a refused one behind is not sent back to it. */
let shown = ''

/** A link tells of most shares, but nobody hears it while the app is starting. */
function openShared() {
  const items = JSON.stringify(sharedItems())
  if (items !== '[]' && items !== shown) navigate('/handle-share')
  shown = items
}

/** Leads to what came in from outside while the app was closed, and remembers where the person is. */
export function Arrivals() {
  const page = useUnstableGlobalHref()
  // The first address only leads to everybody's own home, and would take the place of what opens before that.
  const isReady = Boolean(useRootNavigationState()?.key) && page !== '/'

  useEffect(() => {
    setOpenPage(page)
    keepLastPage()
  }, [page])
  useEffect(() => onAppState(keepLastPage), [])
  useEffect(() => {
    if (!isReady) return
    openShared()
    return onAppState((foreground) => {
      if (foreground) openShared()
    })
  }, [isReady])
  return null
}
