/** What customers look for. */
export const seedRequirements = () => ({})
