import type { RouteFamily } from '../../context'

/** Invoices, and where they are paid to. */
export const brokerInvoiceRoutes: RouteFamily = () => {}
