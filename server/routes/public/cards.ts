import type { RouteFamily } from '../../context'

/** Visiting cards. */
export const publicCardRoutes: RouteFamily = () => {}
