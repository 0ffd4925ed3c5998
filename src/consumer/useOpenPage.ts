import { openBrowserTab } from '@/device/browserTab'
import { navigate } from '@/device/navigation'
import { webAddress } from '@/domain'
import { useAuth } from '@/session/auth'
import { showError } from '@/ui'

const ONLY_ON_SITE = /^\/(tools|my-rent|flatmates|services)\b/

/** Opens a page of the marketplace. Some are on our web site only, with nothing but a place for them in the workspace. */
export function useOpenPage() {
  const { isBroker } = useAuth()
  return (page: string) => {
    if (isBroker || !ONLY_ON_SITE.test(page)) navigate(page)
    else void openBrowserTab(webAddress(page)).catch(showError)
  }
}
