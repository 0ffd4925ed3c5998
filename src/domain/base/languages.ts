export interface Language {
  code: string
  /** Its English name. */
  name: string
  /** Its name in its own script, as pickers show it. */
  native: string
  dir: 'ltr' | 'rtl'
  /** Locale tag for text-to-speech. */
  speech: string
}

export const LANGUAGES: readonly Language[] = [
  { code: 'en', name: 'English', native: 'English', dir: 'ltr', speech: 'en-IN' },
  { code: 'hi', name: 'Hindi', native: 'हिन्दी', dir: 'ltr', speech: 'hi-IN' },
  { code: 'bn', name: 'Bengali', native: 'বাংলা', dir: 'ltr', speech: 'bn-IN' },
  { code: 'mr', name: 'Marathi', native: 'मराठी', dir: 'ltr', speech: 'mr-IN' },
  { code: 'te', name: 'Telugu', native: 'తెలుగు', dir: 'ltr', speech: 'te-IN' },
  { code: 'ta', name: 'Tamil', native: 'தமிழ்', dir: 'ltr', speech: 'ta-IN' },
  { code: 'gu', name: 'Gujarati', native: 'ગુજરાતી', dir: 'ltr', speech: 'gu-IN' },
  { code: 'kn', name: 'Kannada', native: 'ಕನ್ನಡ', dir: 'ltr', speech: 'kn-IN' },
  { code: 'ml', name: 'Malayalam', native: 'മലയാളം', dir: 'ltr', speech: 'ml-IN' },
  { code: 'or', name: 'Odia', native: 'ଓଡ଼ିଆ', dir: 'ltr', speech: 'or-IN' },
  { code: 'pa', name: 'Punjabi', native: 'ਪੰਜਾਬੀ', dir: 'ltr', speech: 'pa-IN' },
  { code: 'as', name: 'Assamese', native: 'অসমীয়া', dir: 'ltr', speech: 'as-IN' },
  { code: 'ur', name: 'Urdu', native: 'اردو', dir: 'rtl', speech: 'ur-IN' },
]

export const LANGUAGE_CODES: readonly string[] = LANGUAGES.map((language) => language.code)

export const DEFAULT_LANGUAGE = 'en'

export function languageOf(code?: string | null): Language {
  return LANGUAGES.find((language) => language.code === code) ?? LANGUAGES[0]!
}
