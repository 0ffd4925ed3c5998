import { navigate } from '@/device/navigation'
import { queryClient } from '@/session/queryClient'
import { type AccountContext, accountScope } from '@/session/store'
import { captureLocation, contactsAreDue, locationIsDue, syncContacts, wasAsked } from './privacyService'
import type { PrivacyStatus } from './queries'

const ignore = () => {}

/** Offers the consent sheet to who was never asked; later sends again what has grown old. */
export async function keepSharing({ location, contacts }: PrivacyStatus, account: AccountContext) {
  if (account.scope !== accountScope()) return
  if (!location?.current && !contacts?.current && !(await wasAsked(account))) return navigate('/data-consent')
  // One that fails must not keep the other.
  if (location?.granted && (await locationIsDue(account))) await captureLocation(account).catch(ignore)
  if (contacts?.granted && (await contactsAreDue(account))) {
    await syncContacts(undefined, account)
    await queryClient.invalidateQueries({ queryKey: ['privacy'] })
  }
}
