import type { RouteFamily } from '../context'

/** /time-logging: shifts of people on the road. */
export const timeLoggingRoutes: RouteFamily = () => {}
