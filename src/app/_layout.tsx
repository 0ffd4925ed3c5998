export { AppErrorBoundary as ErrorBoundary } from '@/shell/AppErrorBoundary'
export { RootLayout as default } from '@/shell/RootLayout'

export const unstable_settings = { initialRouteName: 'index' }
