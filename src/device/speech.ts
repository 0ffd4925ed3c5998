import { speak, stop } from 'expo-speech'

let hasSpoken = false

/** Reads a text aloud, in a language as "hi-IN". */
export const say = (text: string, language: string): void => {
  hasSpoken = true
  speak(text, { language })
}

export const stopSpeech = (): void => {
  // It would start the phone's speech engine first.
  if (hasSpoken) void stop().catch(() => {})
}
