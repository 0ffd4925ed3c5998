import { type Href, Redirect, Tabs } from 'expo-router'
import { useAgentLocationReporter } from '@/field/useAgentLocationReporter'
import { homeFor, useAuth } from '@/session/auth'
import { Icon, type IconName } from '@/ui'
import { NativeScreenLayout } from './NativeModuleGate'
import { AboveTabBar, TabBar } from './TabBar'

const TABS: [route: string, title: string, icon: IconName][] = [
  ['dashboard', 'Today', 'layout-dashboard'],
  ['inventory', 'Inventory', 'building-2'],
  ['leads', 'Leads', 'inbox'],
  ['inbox', 'Inbox', 'messages-square'],
  ['kyc', 'KYC', 'shield-check'],
  ['automations', 'Automation', 'workflow'],
]
const WITHOUT_TAB = ['inventory-ledger', 'inventory-survey', 'more']

export function BrokerTabs() {
  const { user, isBroker } = useAuth()
  // Before anybody is sent away: what they left on this phone ends here.
  useAgentLocationReporter()
  // Customers follow links of the workspace too; they have signed in already.
  if (!isBroker) return <Redirect href={(user ? homeFor(user) : '/login') as Href} />
  return (
    <AboveTabBar>
      <Tabs
        backBehavior="fullHistory"
        screenOptions={{ headerShown: false }}
        screenLayout={({ children, route }) => (
          <NativeScreenLayout route={route}>{children}</NativeScreenLayout>
        )}
        tabBar={(props) => <TabBar {...props} />}
      >
        {TABS.map(([name, title, icon]) => (
          <Tabs.Screen
            key={name}
            name={name}
            options={{
              title,
              tabBarIcon: ({ color, size }) => <Icon name={icon} color={String(color)} size={size} />,
            }}
          />
        ))}
        {WITHOUT_TAB.map((name) => (
          <Tabs.Screen key={name} name={name} />
        ))}
      </Tabs>
    </AboveTabBar>
  )
}
