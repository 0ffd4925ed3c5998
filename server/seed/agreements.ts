/** Rent agreements. */
export const seedAgreements = () => ({})
