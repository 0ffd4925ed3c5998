import type { RouteFamily } from '../../context'

/** Changing many properties at once. */
export const inventoryBulkRoutes: RouteFamily = () => {}
