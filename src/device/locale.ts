import { getLocales } from 'expo-localization'

/** The identifier of the device's first language ("ta-IN"), or an empty text. */
export function deviceLocale(): string {
  return getLocales()[0]?.languageTag ?? ''
}
