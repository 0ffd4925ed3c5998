/** A browser has no haptics worth the name. */
export function hapticSelection() {}
export function hapticSuccess() {}
export function hapticError() {}
export function hapticImpact() {}
