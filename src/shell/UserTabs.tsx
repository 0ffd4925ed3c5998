import { Tabs } from 'expo-router'
import { useChatThreads, useUnreadNotifications } from '@/consumer/queries'
import { countUnread } from '@/consumer/unread'
import { useAuth } from '@/session/auth'
import { useConfig } from '@/session/config'
import { Icon, type IconName } from '@/ui'
import { NativeScreenLayout } from './NativeModuleGate'
import { AboveTabBar, isTabShown, TabBar } from './TabBar'

const TABS: [route: string, title: string, icon: IconName][] = [
  ['home', 'Home', 'house'],
  ['search', 'Search', 'search'],
  ['saved', 'Saved', 'heart'],
  ['messages', 'Chats', 'message-circle'],
  ['profile', 'Profile', 'user-round'],
]

export function UserTabs() {
  const { user } = useAuth()
  const { loaded, modules } = useConfig()
  const counting = user !== null && loaded && isTabShown('messages', user, modules)
  const { data: threads } = useChatThreads(counting)
  const badges = { messages: countUnread(threads), profile: useUnreadNotifications(counting) }
  return (
    <AboveTabBar>
      <Tabs
        backBehavior="fullHistory"
        screenOptions={{ headerShown: false }}
        screenLayout={({ children, route }) => (
          <NativeScreenLayout route={route}>{children}</NativeScreenLayout>
        )}
        tabBar={(props) => <TabBar {...props} badges={badges} />}
      >
        {TABS.map(([name, title, icon]) => (
          <Tabs.Screen
            key={name}
            name={name}
            options={{
              title,
              tabBarIcon: ({ color }) => <Icon name={icon} color={String(color)} size={22} />,
            }}
          />
        ))}
      </Tabs>
    </AboveTabBar>
  )
}
