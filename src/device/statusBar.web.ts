/** The browser's own bar is not ours to colour. */
export const pushLightStatusBar = () => () => {}
