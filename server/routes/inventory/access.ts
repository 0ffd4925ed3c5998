import type { RouteFamily } from '../../context'

/** Who may see the details of a property, and for how long. */
export const inventoryAccessRoutes: RouteFamily = () => {}
