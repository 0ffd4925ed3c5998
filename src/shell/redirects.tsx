import { type Href, Redirect, useFocusEffect, useLocalSearchParams } from 'expo-router'
import { useCallback } from 'react'
import { CompareScreen } from '@/consumer/CompareScreen'
import { returnTo } from '@/device/navigation'
import { homeFor, useAuth } from '@/session/auth'
import { useFlag } from '@/session/config'
import { authStore } from '@/session/store'
import { Screen } from '@/ui'
import { useSignedOut } from './signedOut'

export function Index() {
  const { user } = useAuth()
  const signedOut = useSignedOut()
  return <Redirect href={(signedOut ? '/login' : homeFor(user)) as Href} />
}

export const More = () => <Redirect href="/broker-settings" />

export const DirectoryRedirect = () => <Redirect href="/(broker)/inventory" />

/** Pages that the product no longer offers lead home. */
export function DisabledScreen() {
  // The focus effect runs again whenever its callback changes.
  useFocusEffect(
    useCallback(() => {
      const timer = setTimeout(() => returnTo(homeFor(authStore.get()?.user)), 2000)
      return () => clearTimeout(timer)
    }, []),
  )
  return <Screen scroll={false}>{null}</Screen>
}

/** Compares the homes that the address names; without any the page is one of those. */
export function Compare() {
  const { ids } = useLocalSearchParams<{ ids?: string }>()
  const isOn = useFlag('compare_shortlist')
  return isOn && ids ? <CompareScreen ids={String(ids)} /> : <DisabledScreen />
}
