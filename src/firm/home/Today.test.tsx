import { screen } from '@testing-library/react-native'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { Today } from './Today'

jest.mock('expo-router', () => ({ usePathname: () => '/dashboard' }))

setUpServer()

test('a client without a name has a row that is no blank one', async () => {
  await signIn('admin@aravali.example')
  for (const lead of server.world.leads) lead.name = ''
  show(<Today />)
  expect((await screen.findAllByText('Lead')).length).toBeGreaterThan(0)
})
