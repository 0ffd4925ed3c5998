import { type Href, router } from 'expo-router'

export const navigate = (path: string): void => router.push(path as Href)
export const replace = (path: string): void => router.replace(path as Href)
export const back = (): void => router.back()
export const canGoBack = (): boolean => router.canGoBack()
/** Back to a page that was open before, or in place of this one. */
export const returnTo = (path: string): void => router.dismissTo(path as Href)
