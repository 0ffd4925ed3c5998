import type { RouteFamily } from '../../context'

/** Rented homes: payments and inspections. */
export const brokerTenancyRoutes: RouteFamily = () => {}
