import type { RouteFamily } from '../context'

/** Reading pages of a paper register. */
export const aiRoutes: RouteFamily = () => {}
