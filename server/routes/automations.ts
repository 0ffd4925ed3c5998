import type { RouteFamily } from '../context'

/** What the firm lets happen by itself. */
export const automationRoutes: RouteFamily = () => {}
