import type { RouteFamily } from '../context'

/** /inventory-pdf: lists of properties read from PDF files. */
export const inventoryPdfRoutes: RouteFamily = () => {}
