/** Services that firms have linked. */
export const seedConnectors = () => ({})
