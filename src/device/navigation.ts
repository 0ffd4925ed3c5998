import { type Href, router } from 'expo-router'
import type { Path, To } from '@/domain'

/** Unless that page is open already. */
export const goTo = (path: To): void => router.navigate(path as Href)
export const navigate = (path: To): void => router.push(path as Href)
export const replace = (path: To): void => router.replace(path as Href)
export const back = (): void => router.back()
export const canGoBack = (): boolean => router.canGoBack()
/** Back to a page that was open before, or in place of this one. */
export const returnTo = (path: To): void => router.dismissTo(path as Href)

let page: To = '/'
/** The page that is open, with what it was opened for. The shell says it at every change. */
export const openPage = (): To => page
export const setOpenPage = (path: string): void => {
  page = path as Path
}
