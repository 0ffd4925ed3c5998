import type { RouteFamily } from '../../context'

/** Setting up a new firm. */
export const brokerOnboardingRoutes: RouteFamily = () => {}
