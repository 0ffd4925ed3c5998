import { signedIn } from '../../auth'
import { newId } from '../../clock'
import type { RouteFamily } from '../../context'

/** A link by which the family sees the homes that somebody saved. */
export const myShortlistRoutes: RouteFamily = (api, { world }) => {
  api.post('/me/shortlist/share', (c) => {
    signedIn(c)
    return c.json({ url: `${world.config.app.siteUrl}/shortlist/${newId()}` })
  })
}
