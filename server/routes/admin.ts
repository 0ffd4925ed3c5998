import type { RouteFamily } from '../context'

/** The platform's staff: listings to approve or block, and reports about them. */
export const adminRoutes: RouteFamily = () => {}
