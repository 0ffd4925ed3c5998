import type { RouteFamily } from '../../context'

/** Services that the firm has linked. */
export const brokerConnectorRoutes: RouteFamily = () => {}
