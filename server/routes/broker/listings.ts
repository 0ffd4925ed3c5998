import type { RouteFamily } from '../../context'

/** Texts and pictures for sharing a listing elsewhere. */
export const brokerListingRoutes: RouteFamily = () => {}
