import type { RouteFamily } from '../context'

/** The board of wishes and problems. */
export const feedbackRoutes: RouteFamily = () => {}
