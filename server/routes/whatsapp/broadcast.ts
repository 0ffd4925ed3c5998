import type { RouteFamily } from '../../context'

/** Lists of contacts, and messages to all of them. */
export const whatsappBroadcastRoutes: RouteFamily = () => {}
