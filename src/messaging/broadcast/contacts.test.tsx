import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { authStore } from '@/session/store'
import { pressDialogButton, shownDialog } from '../../../testing/dialog'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { WhatsAppBroadcast } from './WhatsAppBroadcast'

jest.mock('expo-router', () => ({
  usePathname: () => '/whatsapp-broadcast',
  useIsFocused: () => true,
  useNavigation: () => ({ isFocused: () => true }),
}))

setUpServer()
afterEach(() => act(() => authStore.set(null)))

test('whoever archives one contact after the other archives those and no others', async () => {
  await signIn('admin@aravali.example')
  show(<WhatsAppBroadcast />)
  fireEvent.press(await screen.findByText('Contacts'))
  const [first, second, ...others] = await screen.findAllByRole('button', { name: /^Archive / })
  server.disturb({ method: 'DELETE', path: '/whatsapp/broadcast/contacts/*', delayMs: 300 })
  fireEvent.press(first!)
  await act(async () => pressDialogButton('Confirm'))
  // No question is asked whose answer would be lost.
  await waitFor(() => expect(second).toBeDisabled())
  fireEvent.press(second!)
  expect(shownDialog()).toBeUndefined()

  // Now it comes to the other's place, where the finger may be on its way.
  const left = () => screen.getAllByRole('button', { name: /^Archive / })
  await waitFor(() => expect(left().length).toBe(others.length + 1))
  fireEvent.press(left()[0]!)
  expect(shownDialog()).toBeUndefined()
  expect(server.world.broadcastContacts.filter(({ archivedAt }) => archivedAt)).toHaveLength(1)
})
