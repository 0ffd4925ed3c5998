import { speak, stop } from 'expo-speech'

/** Reads a text aloud, in a language as "hi-IN". */
export const say = (text: string, language: string): void => speak(text, { language })

export const stopSpeech = (): void => void stop().catch(() => {})
