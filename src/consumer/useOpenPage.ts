import { navigate } from '@/device/navigation'
import { webAddress } from '@/domain'
import { useAuth } from '@/session/auth'
import { openOutside } from '@/ui'

/** Pages of the marketplace that our web site has; in the app there is only a place for them in the workspace. */
export const isOnlyOnSite = (page: string): boolean => /^\/(tools|my-rent|flatmates|services)\b/.test(page)

export function useOpenPage() {
  const { isBroker } = useAuth()
  return (page: string) => (isBroker || !isOnlyOnSite(page) ? navigate(page) : openOutside(webAddress(page)))
}
