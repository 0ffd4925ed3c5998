import type { RouteFamily } from '../../context'

/** Money by month, for the accountant. */
export const brokerReportRoutes: RouteFamily = () => {}
