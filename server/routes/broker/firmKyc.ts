import type { RouteFamily } from '../../context'

/** The firm's own documents. */
export const brokerFirmKycRoutes: RouteFamily = () => {}
