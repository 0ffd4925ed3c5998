let locale = ''

export const deviceLocale = () => locale

export function setDeviceLocale(identifier: string) {
  locale = identifier
}
