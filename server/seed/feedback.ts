/** Wishes and problems on the board. */
export const seedFeedback = () => ({})
