/** Homes that firms share. */
export const seedCobroking = () => ({})
