/** Contacts, groups and messages to all of them. */
export const seedBroadcasts = () => ({})
