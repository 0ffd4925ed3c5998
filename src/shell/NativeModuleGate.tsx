import { Redirect, router, usePathname } from 'expo-router'
import { Fragment, type ReactNode } from 'react'
import { View } from 'react-native'
import { useAuth } from '@/session/auth'
import { useConfig, useFlag } from '@/session/config'
import { captureAccountContext, useSession } from '@/session/store'
import { BrokerScreen, Button, Row, Screen, Txt } from '@/ui'
import { type BlockedPage, decideRoute, isBrokerRole } from './routeGate'

/** Changes with every change of account, so that no screen keeps what belongs to another one. */
const useScreenKey = () =>
  useSession(() => {
    const { scope, epoch } = captureAccountContext()
    return `${scope}:${epoch}`
  })

export function NativeScreenLayout({ children, route }: { children: ReactNode; route: { name: string } }) {
  if (route.name.startsWith('(')) return children
  return (
    <NativeModuleGate path={route.name === 'index' ? '/' : `/${route.name}`}>{children}</NativeModuleGate>
  )
}

export function NativeModuleGate({ children, path }: { children: ReactNode; path?: string }) {
  const { user } = useAuth()
  const { modules, loaded, error, storageError, refetch } = useConfig()
  const saleListings = useFlag('sale_listings')
  const referrals = useFlag('referrals')
  const pathname = usePathname()
  const screenKey = useScreenKey()
  const decision = decideRoute(path ?? pathname, user, { modules, loaded, error, saleListings, referrals })

  switch (decision.show) {
    case 'screen':
      return <Fragment key={screenKey}>{children}</Fragment>
    case 'redirect':
      return <Redirect href={decision.to} />
    case 'owner':
      return (
        <Screen scroll={false}>
          <View style={{ flex: 1, justifyContent: 'center' }}>
            <Button title="My properties" onPress={() => router.replace('/owner-properties')} />
          </View>
        </Screen>
      )
    case 'subBrokerLanding':
      return (
        <BrokerScreen title="Sub-Broker Admin">
          <Txt color="muted">Open an assigned module.</Txt>
          <Button title="Product tools" onPress={() => router.push('/product-tools')} />
        </BrokerScreen>
      )
    case 'blocked':
      return (
        <Blocked
          page={decision}
          home={isBrokerRole(user?.role) ? '/(broker)/dashboard' : '/(user)/home'}
          storageError={storageError}
          onRetry={refetch}
        />
      )
  }
}

function Blocked({
  page,
  home,
  storageError,
  onRetry,
}: {
  page: BlockedPage
  home: '/(broker)/dashboard' | '/(user)/home'
  storageError?: string | null
  onRetry: () => unknown
}) {
  return (
    <BrokerScreen title={page.title}>
      <Txt color="muted">{page.text}</Txt>
      {storageError ? <Txt color="danger">{storageError}</Txt> : null}
      {page.loading ? null : (
        <Row wrap>
          {page.signIn ? (
            <Button title="Sign in" onPress={() => router.replace('/login')} />
          ) : (
            <Button title="Back to home" onPress={() => router.replace(home)} />
          )}
          <Button title="Retry" variant="secondary" onPress={() => void onRetry()} />
        </Row>
      )}
    </BrokerScreen>
  )
}
