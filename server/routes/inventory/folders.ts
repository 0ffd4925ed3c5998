import type { RouteFamily } from '../../context'

/** The stock by month, rooms and sector. */
export const inventoryFolderRoutes: RouteFamily = () => {}
