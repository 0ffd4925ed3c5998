/** The most properties in one visit and in one shortlist. */
export const MAX_VISIT_PROPERTIES = 20
