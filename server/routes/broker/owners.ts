import type { RouteFamily } from '../../context'

/** The address book of property owners. */
export const brokerOwnerRoutes: RouteFamily = () => {}
