/** Working hours and places of people on the road. */
export const seedShifts = () => ({})
