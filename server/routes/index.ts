import type { RouteFamily } from '../context'
import { authRoutes } from './auth'
import { connectRoutes } from './connect'
import { dashboardRoutes } from './dashboard'
import { importRoutes } from './imports'
import { inventoryRoutes } from './inventory'
import { leadRoutes } from './leads'
import { listingRoutes } from './listings'
import { ownerPropertyRoutes } from './ownerProperties'
import { publicRoutes } from './public'
import { shellRoutes } from './shell'
import { teamRoutes } from './team'

/*
 * One file a family, added to the list below. Its data: a seed function in server/seed, added to
 * createWorld in server/state.ts. A call looks like this:
 *
 *   export const leadRoutes: RouteFamily = (api, { world, emit }) => {
 *     api.get('/leads/:id', (c) => {
 *       const user = firmMember(c, 'leads', 'view')               // 401, 403
 *       return c.json(ofFirm(world.leads, c.req.param('id'), user)) // 404, also for another firm's
 *     })
 *     api.post('/leads', async (c) => {
 *       const user = firmMember(c, 'leads', 'create')
 *       const input = await body(c, leadInputSchema)              // 400 with the schema's message
 *       return c.json(recognised(c, world, input, () => addLead(input)))
 *     })
 *   }
 *
 * Read data as `world.leads` inside the call, never into a constant outside: a reset replaces it.
 * Other failures: throw from errors.ts. Lists: `page(c, items)`, `numberedPage`. Stale edits: `assertCurrent`.
 * Fixed paths stand before those with parameters.
 */
export const routes: RouteFamily[] = [
  authRoutes,
  shellRoutes,
  publicRoutes,
  listingRoutes,
  connectRoutes,
  teamRoutes,
  dashboardRoutes,
  inventoryRoutes,
  importRoutes,
  ownerPropertyRoutes,
  leadRoutes,
]
