import { requireNativeModule } from 'expo'
import { Appearance } from 'react-native'

type NavigationBar = { setDark(isDark: boolean): Promise<void> }

/** Whether the phone's three buttons stand on a dark ground. By our own module in modules/phone. */
export const darkenNavigationBar = (isDark: boolean): Promise<void> =>
  requireNativeModule<NavigationBar>('QuorvaneNavigationBar').setDark(isDark)

/** For what the phone itself draws over the app: dialogs, date pickers, the ground of its buttons below a sheet. */
export const setPhoneMode = (mode: 'system' | 'light' | 'dark'): void =>
  Appearance.setColorScheme(mode === 'system' ? 'unspecified' : mode)
