import { act, fireEvent, screen } from '@testing-library/react-native'
import { show } from '../../../testing/screen'
import { setUpServer, signIn } from '../../../testing/server'
import { PropertyDetail } from './PropertyDetail'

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
