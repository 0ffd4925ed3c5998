import type { RouteFamily } from '../../context'

/** Texts that may open a conversation. */
export const whatsappTemplateRoutes: RouteFamily = () => {}
