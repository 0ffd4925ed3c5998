import { type Href, router } from 'expo-router'

export const navigate = (path: string): void => router.push(path as Href)
export const replace = (path: string): void => router.replace(path as Href)
export const back = (): void => router.back()
export const canGoBack = (): boolean => router.canGoBack()
