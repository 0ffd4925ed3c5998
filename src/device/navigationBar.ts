import { requireNativeModule } from 'expo'

/** Our own module in modules/phone. */
const native = requireNativeModule<{ setDark(isDark: boolean): Promise<void> }>('QuorvaneNavigationBar')

/** Whether the phone's three buttons stand on a dark ground. */
export const darkenNavigationBar = (isDark: boolean): Promise<void> => native.setDark(isDark)
