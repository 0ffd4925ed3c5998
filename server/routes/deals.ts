import type { RouteFamily } from '../context'

/** Leads that were won, and the commission. */
export const dealRoutes: RouteFamily = () => {}
