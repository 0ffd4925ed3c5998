import { navigate } from '@/device/navigation'
import { qs } from '@/session/client'

/** From another tab: the search begins anew with these filters, whatever was changed in it since they were last chosen. */
export const openSearch = (filters: Record<string, string>) =>
  navigate(`/(user)/search${qs({ ...filters, opened: Date.now() })}`)
