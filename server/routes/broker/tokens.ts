import type { RouteFamily } from '../../context'

/** Token amounts that tenants paid. */
export const brokerTokenRoutes: RouteFamily = () => {}
