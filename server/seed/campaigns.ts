/** Messages to many leads. */
export const seedCampaigns = () => ({})
