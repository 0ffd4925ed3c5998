import { AppState } from 'react-native'

export const isForeground = (): boolean => AppState.currentState === 'active'

/** Tells the listener at every change whether the app is in the foreground. */
export function onAppState(listener: (foreground: boolean) => void): () => void {
  const subscription = AppState.addEventListener('change', (state) => listener(state === 'active'))
  return () => subscription.remove()
}
