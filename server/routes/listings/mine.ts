import type { RouteFamily } from '../../context'

/** Listings that the user or the firm has posted. */
export const myListingRoutes: RouteFamily = () => {}
