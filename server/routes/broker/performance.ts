import type { RouteFamily } from '../../context'

/** The ranking of agents. */
export const brokerPerformanceRoutes: RouteFamily = () => {}
