let locale = ''

export const deviceLocale = () => locale

/** For tests: the language that the device is set to. */
export function setDeviceLocale(identifier: string) {
  locale = identifier
}
