/** Won leads and their commission. */
export const seedDeals = () => ({})
