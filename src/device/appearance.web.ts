export const darkenNavigationBar = async (_isDark: boolean): Promise<void> => {}
export const setPhoneMode = (_mode: 'system' | 'light' | 'dark'): void => {}
