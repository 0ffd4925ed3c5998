import type { RouteFamily } from '../context'

/** SMS and e-mail, and how the firm sends. */
export const messagingRoutes: RouteFamily = () => {}
