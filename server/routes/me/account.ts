import type { RouteFamily } from '../../context'

/** Name, picture and password; leaving. */
export const myAccountRoutes: RouteFamily = () => {}
