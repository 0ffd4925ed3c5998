import type { RouteFamily } from '../../context'

/** Conversations with leads in every channel. */
export const whatsappConversationRoutes: RouteFamily = () => {}
