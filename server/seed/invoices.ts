/** Invoices of firms. */
export const seedInvoices = () => ({})
