/** Owners, rented homes, payments and inspections. */
export const seedTenancies = () => ({})
