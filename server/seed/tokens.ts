/** Token amounts that tenants paid. */
export const seedTokens = () => ({})
