import { isForeground } from '@/device/appState'
import { openPage } from '@/device/navigation'
import { normalizeNativeIntent } from '@/domain'
import { homeFor } from '@/session/auth'
import { readSetting, saveSetting } from '@/session/database'
import { authStore } from '@/session/store'

/** What `scripts/withFreshIntents` opens the app with, where Android had ended it in the background. */
export const LAST_PAGE = 'quorvane://last-page'
const KEY = 'last-page'

/** For every change of the page or of the app's state: what was pressed before one left may lead on meanwhile. */
export function keepLastPage(): void {
  if (isForeground()) return
  // The first address leads home by itself, with nothing beneath to go back to.
  const isHome = homeFor(authStore.get()?.user).endsWith(openPage())
  // What was shared lies among the drafts by then; its own page would say that nothing arrived.
  const page = openPage() === '/handle-share' ? '/drafts' : openPage()
  saveSetting(KEY, isHome ? '/' : page).catch(() => {})
}

const lastPage = (): Promise<string> =>
  readSetting(KEY).then(
    (page) => page ?? '/',
    () => '/',
  )

/** The page that the router opens for what the system hands over. */
export const redirectSystemPath = ({ path, initial }: { path: string; initial: boolean }) =>
  initial && path === LAST_PAGE ? lastPage() : normalizeNativeIntent(path)
