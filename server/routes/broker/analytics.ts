import type { RouteFamily } from '../../context'

/** Leads, deals and agents in figures. */
export const brokerAnalyticsRoutes: RouteFamily = () => {}
