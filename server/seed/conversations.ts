/** Messages with leads, in every channel. */
export const seedConversations = () => ({})
