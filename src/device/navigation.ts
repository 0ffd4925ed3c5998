import { type Href, router } from 'expo-router'
import type { Path, To } from '@/domain'

let page: To = '/'

/** Unless that page is open already: a card that is pressed twice opens it once. */
export const navigate = (path: To): void => {
  if (path === page) return
  router.push(path as Href)
  page = path
}
export const replace = (path: To): void => router.replace(path as Href)
export const back = (): void => router.back()
export const canGoBack = (): boolean => router.canGoBack()
/** Back to a page that was open before, or in place of this one. */
export const returnTo = (path: To): void => router.dismissTo(path as Href)
/** Nothing lies behind this page any more. */
export const beginAt = (path: To): void => {
  router.dismissAll()
  replace(path)
}

/** The page that is open, with what it was opened for. The shell says it at every change. */
export const openPage = (): To => page
export const setOpenPage = (path: string): void => {
  // The router writes a space in its own way, and goes on naming a parameter that was taken back.
  page = path
    .replaceAll('+', '%20')
    .replace(/(?<=[?&])\w+=undefined(&|$)/g, '')
    .replace(/[?&]$/, '') as Path
}
