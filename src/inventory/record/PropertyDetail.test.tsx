import { onlineManager } from '@tanstack/react-query'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { navigate, openPage, replace } from '@/device/navigation'
import { noteAnswer } from '@/session/connection'
import { queryClient } from '@/session/queryClient'
import { useToasts } from '@/ui/toast'
import { pressDialogButton } from '../../../testing/dialog'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { PropertyDetail } from './PropertyDetail'
import { ShareSheets } from './ShareSheets'

let mockIsInFront = true
jest.mock('expo-router', () => ({
  useNavigation: () => ({ isFocused: () => mockIsInFront, addListener: () => {} }),
  useLocalSearchParams: () => ({ id: 'inv-9' }),
  usePathname: () => '/inventory/inv-9',
}))

setUpServer()

test('who has the stock but no leads and no inbox is led to neither', async () => {
  await signIn('inventory@aravali.example')
  show(<PropertyDetail />)
  await screen.findByText('Original Import Source')
  await screen.findByText('Latest owner update')
  expect(screen.queryByText('Open source review')).toBeNull()
  expect(screen.queryByText('Tap to share')).toBeNull()
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Share' })))
  await screen.findByRole('button', { name: 'Share details and gallery link', disabled: false })
})

test('a home that was looked at stays as it is in a dead spot', async () => {
  await signIn('admin@aravali.example')
  show(<PropertyDetail />)
  await screen.findByText('Latest owner update')
  server.disturb({ path: '/*', cut: 'before', times: 1000 })
  await act(() => queryClient.refetchQueries({ type: 'active' }))
  await waitFor(() => expect(onlineManager.isOnline()).toBe(false))
  await screen.findByText('Latest owner update')
  expect(screen.queryByText('कुछ गड़बड़ हुई')).toBeNull()
  screen.unmount()
  noteAnswer()
})

test('a property that the server gives without photos is shared in words', async () => {
  await signIn('admin@aravali.example')
  show(<ShareSheets record={{ id: 'inv-9', photoUrls: null as never }} open="lead" onOpen={() => {}} />)
  await screen.findByRole('button', { name: 'Open WHATSAPP Inbox' })
  expect(screen.queryByText('Include photo gallery link')).toBeNull()
})

test('whoever goes on to another page while a property is archived stays there', async () => {
  await signIn('admin@aravali.example')
  replace('/inventory/inv-9')
  show(<PropertyDetail />)
  fireEvent.press(await screen.findByRole('button', { name: 'Archive' }))
  act(() => pressDialogButton('Archive'))
  navigate('/notifications')
  mockIsInFront = false
  await waitFor(() => expect(useToasts.getState().items.at(-1)?.text).toBe('Property archived'))
  expect(openPage()).toBe('/notifications')
})
