import type { RouteFamily } from '../context'

/** Homes of other firms, and asking to share them. */
export const cobrokingRoutes: RouteFamily = () => {}
