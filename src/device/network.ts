/** The phone tells nothing without a module of its own; there the realtime connection is the first to notice. */
export const onNetworkChange = (_listener: () => void) => () => {}
