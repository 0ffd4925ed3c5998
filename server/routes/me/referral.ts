import type { RouteFamily } from '../../context'

/** Inviting friends. */
export const myReferralRoutes: RouteFamily = () => {}
