import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { screens } from '@/device/navigation.node'
import { queryClient } from '@/session/queryClient'
import { show } from '../../testing/screen'
import { server, setUpServer, signIn } from '../../testing/server'
import { Notifications } from './Notifications'

let mockIsFocused = false
jest.mock('expo-router', () => ({
  router: {},
  useLocalSearchParams: () => ({}),
  useNavigation: () => ({ isFocused: () => mockIsFocused }),
  usePathname: () => '/notifications',
}))

setUpServer()

test('a notification leads to its page, but nobody away who has gone on meanwhile', async () => {
  await signIn('admin@aravali.example')
  show(<Notifications />)
  await waitFor(() => expect(queryClient.getQueryData(['public-config'])).toBeDefined())
  const opened = () => server.world.requests.filter(({ path }) => path.endsWith('/open')).length
  for (mockIsFocused of [false, true]) {
    const row = await screen.findByRole('button', { name: /Priya Yadav accepted a lead/, disabled: false })
    const before = opened()
    await act(async () => fireEvent.press(row))
    await waitFor(() => expect(opened()).toBe(before + 1))
    await screen.findByRole('button', { name: /Priya Yadav accepted a lead/, disabled: false })
    expect(screens).toHaveLength(mockIsFocused ? 1 : 0)
  }
})
