export const deviceLocale = () => navigator.language ?? ''
