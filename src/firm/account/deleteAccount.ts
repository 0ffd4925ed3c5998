import { safeSecureStoreDelete } from '@/field/shiftSnapshot'
import { logout, refreshCurrentUser } from '@/session/auth'
import { ApiError, api } from '@/session/client'
import { reportAppError } from '@/session/errorReports'
import { forgetCopies, forgetRows } from '@/session/forgetAccount'
import { unregisterPush } from '@/session/push'
import { accountScope, authStore, type Session } from '@/session/store'
import { forgetPrivacyStamps } from '../privacy/privacyService'

/** Ends the account on the server. The call must outlive the session, which ends with it. */
async function deleteOnServer() {
  // With tokens that are good for a while.
  await refreshCurrentUser()
  const headers = { Authorization: `Bearer ${authStore.get()?.accessToken}` }
  const send = () => api('/me', { method: 'DELETE', auth: false, headers })
  try {
    await send()
  } catch (error) {
    if (!(error instanceof ApiError) || error.status !== 0) throw error
    // Perhaps only the answer was lost: then the server knows nobody by this token any more.
    await send().catch((again) => {
      if (!(again instanceof ApiError) || again.status !== 401) throw again
    })
  }
}

/** Removes all that the phone keeps for an account. What fails does not keep the rest. */
async function forgetAccount({ user, accessToken }: Session) {
  const forgetWorkspaces = async () => {
    // Of somebody who joined a firm, the time before it too.
    const scopes = [accountScope(user), accountScope({ ...user, role: 'USER', organization: null })]
    const stored = forgetRows(user.id).then((found) => void scopes.push(...found))
    await stored.finally(() => forgetPrivacyStamps([...new Set(scopes)]))
  }
  const steps = [
    forgetWorkspaces(),
    forgetCopies(),
    safeSecureStoreDelete(),
    unregisterPush(accessToken, user.id),
  ]
  for (const result of await Promise.allSettled(steps))
    if (result.status === 'rejected') reportAppError(result.reason, '/edit-profile')
}

/** Deletes the account of who is signed in, there and here. */
export async function deleteAccount(): Promise<void> {
  const session = authStore.get()
  await deleteOnServer()
  // First out of the account, so that nothing is written for it behind the sweeping.
  const leaving = logout()
  if (session) await forgetAccount(session)
  await leaving
}
