/** A browser can't hand several photos to another app. */
export const photoShare = null
