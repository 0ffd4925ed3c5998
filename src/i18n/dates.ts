const FORMATS = ['toLocaleString', 'toLocaleDateString', 'toLocaleTimeString'] as const

declare global {
  interface Date {
    __qvnLocalized?: boolean
  }
}

/**
 * Dates that the app formats in the "en-IN" style show the month and day names of the chosen language, with the
 * digits 0 to 9. Installed once; everything else is formatted as asked.
 */
export function localizeDates(currentLanguage: () => string | null): void {
  if (Date.prototype.__qvnLocalized) return
  Object.defineProperty(Date.prototype, '__qvnLocalized', { value: true })
  for (const name of FORMATS) {
    const format = Date.prototype[name] as (locales?: unknown, options?: unknown) => string
    const localized = function (this: Date, locales?: unknown, options?: unknown): string {
      const language = currentLanguage()
      if (language && language !== 'en' && locales === 'en-IN') {
        try {
          return format.call(this, `${language}-IN-u-nu-latn`, options)
        } catch {
          // The platform does not know the language.
        }
      }
      return format.call(this, locales, options)
    }
    Object.defineProperty(Date.prototype, name, { value: localized, writable: true, configurable: true })
  }
}
