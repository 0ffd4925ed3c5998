import { StatusBar } from 'react-native'

/** Light status bar content until the returned function is called; entries stack like screens do. */
export function pushLightStatusBar(): () => void {
  const entry = StatusBar.pushStackEntry({ barStyle: 'light-content', animated: true })
  return () => StatusBar.popStackEntry(entry)
}
