import type { RouteFamily } from '../context'

/** Rent agreements and their signatures. */
export const agreementRoutes: RouteFamily = () => {}
