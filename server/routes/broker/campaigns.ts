import type { RouteFamily } from '../../context'

/** Messages to many leads. */
export const brokerCampaignRoutes: RouteFamily = () => {}
