/** Visits that customers have booked. */
export const seedVisitBookings = () => ({})
