import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { sharedPhotos } from '@/device/photoShare.node'
import { authStore } from '@/session/store'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { LeadSharePhotos } from './LeadSharePhotos'

jest.mock('expo-router', () => ({
  useLocalSearchParams: () => ({ id: 'lead-1', propertyId: 'listed-1' }),
  usePathname: () => '/lead-share-photos',
}))

setUpServer()

const press = async (name: string | RegExp) =>
  fireEvent.press(await screen.findByRole('button', { name, disabled: false }))

test('a lead counts as having photos once their files went to another app and somebody says so', async () => {
  await signIn('admin@aravali.example')
  show(<LeadSharePhotos />)
  await press('Share photos')
  await press(/^Share all photos/)
  await screen.findByText('Confirm photos sent')
  // The phone forgets all but the disk where it closes the app behind the other one.
  const session = authStore.get()
  await act(() => authStore.set(null))
  screen.unmount()
  await authStore.set(session)
  show(<LeadSharePhotos />)
  await press('Confirm photos sent')
  const lead = server.world.leads.find(({ id }) => id === 'lead-1')
  await waitFor(() => expect(lead?.stage).toBe('PHOTOS_SHARED'))
  expect(sharedPhotos.at(-1)?.uris.length).toBeGreaterThan(1)
})
