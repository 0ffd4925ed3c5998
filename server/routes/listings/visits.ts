import type { RouteFamily } from '../../context'

/** Booking a visit and paying a token for a home. */
export const listingVisitRoutes: RouteFamily = () => {}
