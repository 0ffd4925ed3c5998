import { act, fireEvent, screen } from '@testing-library/react-native'
import { queryClient } from '@/session/queryClient'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn, until } from '../../../testing/server'
import { InspectionEditor } from './InspectionEditor'

jest.mock('expo-router', () => ({
  useLocalSearchParams: () => ({ tenancyId: 'tenancy-1' }),
  useNavigation: () => ({ isFocused: () => true }),
  usePathname: () => '/inspection',
}))

setUpServer()

test('a begun checklist goes on in a home without a connection, and joins what is there afterwards', async () => {
  const type = async (label: string, text: string) => {
    const field = await screen.findByLabelText(label)
    await act(async () => fireEvent.changeText(field, text))
  }
  await signIn('admin@aravali.example')
  show(<InspectionEditor />)
  await type('Notes', 'Geyser leaks')

  screen.unmount()
  queryClient.clear()
  server.disturb({ path: '/broker/tenancies/*', cut: 'before', times: 99 })
  show(<InspectionEditor />)
  await screen.findByDisplayValue('Geyser leaks')
  await type('Gas meter', '0417')

  server.reset()
  await signIn('admin@aravali.example')
  const saved = () => server.world.inspections.find(({ tenancyId }) => tenancyId === 'tenancy-1')
  await act(async () => fireEvent.press(await screen.findByRole('button', { name: 'Save' })))
  await act(() => until(() => saved()?.notes === 'Geyser leaks'))
  expect(saved()).toMatchObject({ meters: { gas: '0417' } })
})
