import { act, fireEvent, screen } from '@testing-library/react-native'
import { show } from '../../../testing/screen'
import { setUpServer, signIn } from '../../../testing/server'
import { PropertyDetail } from './PropertyDetail'
import { ShareSheets } from './ShareSheets'

jest.mock('expo-router', () => ({
  useNavigation: () => ({ isFocused: () => true }),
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

test('a property that the server gives without photos is shared in words', async () => {
  await signIn('admin@aravali.example')
  show(<ShareSheets record={{ id: 'inv-9', photoUrls: null as never }} open="lead" onOpen={() => {}} />)
  await screen.findByRole('button', { name: 'Open WHATSAPP Inbox' })
  expect(screen.queryByText('Include photo gallery link')).toBeNull()
})
