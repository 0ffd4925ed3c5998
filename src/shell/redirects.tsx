import { type Href, Redirect, router, useFocusEffect } from 'expo-router'
import { useCallback } from 'react'
import { homeFor, useAuth } from '@/session/auth'
import { Screen } from '@/ui'

export function Index() {
  const { user } = useAuth()
  return <Redirect href={homeFor(user) as Href} />
}

export const More = () => <Redirect href="/broker-settings" />

export const DirectoryRedirect = () => <Redirect href="/(broker)/inventory" />

/** Pages that the product no longer offers lead back to the dashboard. */
export function DisabledScreen() {
  // The focus effect runs again whenever its callback changes.
  useFocusEffect(
    useCallback(() => {
      const timer = setTimeout(() => router.replace('/(broker)/dashboard'), 2000)
      return () => clearTimeout(timer)
    }, []),
  )
  return <Screen scroll={false}>{null}</Screen>
}
