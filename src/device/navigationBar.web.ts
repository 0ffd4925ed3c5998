export const darkenNavigationBar = async (_isDark: boolean): Promise<void> => {}
