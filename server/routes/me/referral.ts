import type { ConsumerReferralSummary } from '@/firm/team/referralQueries'
import { signedIn } from '../../auth'
import type { RouteFamily } from '../../context'

/** Inviting friends. */
export const myReferralRoutes: RouteFamily = (api, { world }) => {
  api.get('/me/referral', (c) => {
    const { id, name } = signedIn(c)
    const code = `${name.split(' ')[0]}-${id.slice(-4)}`.toUpperCase()
    return c.json<ConsumerReferralSummary>({
      url: `${world.config.app.siteUrl}/login`,
      code,
      signups: 6,
      visited: 3,
      movedIn: 1,
      badge: 'Connector',
    })
  })
}
