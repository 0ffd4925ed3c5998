/** A browser's back button moves through its own history. */
export const useBackButton = (_handle: (() => void) | undefined) => {}
