import { navigate } from '@/device/navigation'
import { type To, webAddress } from '@/domain'
import { useAuth } from '@/session/auth'
import { useMayOpen } from '@/session/mayOpen'
import { openOutside } from '@/ui'

/** Pages that our web site has. In the app there is only a place for them, in the brokers' workspace. */
const ON_SITE = /^\/(tools|my-rent|flatmates|services)\b/

/** Leads customers to such a page on the site, and everybody to any other page in the app. */
export function useSitePages() {
  const { isBroker } = useAuth()
  const isOpenHere = useMayOpen()
  const isOnSite = (page: string) => !isBroker && ON_SITE.test(page)
  return {
    mayOpen: (page: string) => isOnSite(page) || isOpenHere(page),
    open: (page: To) => (isOnSite(page) ? openOutside(webAddress(page)) : navigate(page)),
  }
}
