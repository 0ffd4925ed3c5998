import type { RouteFamily } from '../../context'

/** The firm's mark on photos. */
export const brokerBrandingRoutes: RouteFamily = () => {}
