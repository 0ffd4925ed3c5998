/** Lists of properties read from PDF files. */
export const seedInventoryPdf = () => ({})
