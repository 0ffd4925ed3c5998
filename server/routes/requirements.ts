import type { RouteFamily } from '../context'

/** What customers look for. */
export const requirementRoutes: RouteFamily = () => {}
