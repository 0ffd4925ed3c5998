/** Rules of the firm, and when they ran. */
export const seedAutomations = () => ({})
