import type { RouteFamily } from '../../context'

/** Photos of a property and galleries made of them. */
export const inventoryPhotoRoutes: RouteFamily = () => {}
