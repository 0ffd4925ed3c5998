import type { RouteFamily } from '../context'

/** Questions and tasks for the assistant. */
export const assistantRoutes: RouteFamily = () => {}
