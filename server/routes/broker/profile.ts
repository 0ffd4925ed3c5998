import type { RouteFamily } from '../../context'

/** The firm's own page, and inviting other firms. */
export const brokerOwnProfileRoutes: RouteFamily = () => {}
