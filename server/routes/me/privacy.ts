import type { RouteFamily } from '../../context'

/** What people let the app know: location and contacts. */
export const myPrivacyRoutes: RouteFamily = () => {}
