import type { RouteFamily } from '../../context'

/** Visits that a customer has booked. */
export const myVisitRoutes: RouteFamily = () => {}
