import { screen } from '@testing-library/react-native'
import { indianDay } from '@/domain'
import { queryClient } from '@/session/queryClient'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { Today } from './Today'
import { indianClock } from './todayRules'

jest.mock('expo-router', () => ({ usePathname: () => '/dashboard' }))

setUpServer()
beforeEach(() => queryClient.clear())

test('a client without a name has a row that is no blank one', async () => {
  await signIn('admin@aravali.example')
  for (const lead of server.world.leads) lead.name = ''
  show(<Today />)
  expect((await screen.findAllByText('Lead')).length).toBeGreaterThan(0)
})

test('a follow-up that is late since another day shows that day, one of today its hour', async () => {
  await signIn('admin@aravali.example')
  const now = Date.now()
  const dueAt = [now - 7 * 86_400_000, now].map((due) => new Date(due).toISOString())
  server.world.followUps.forEach((followUp, index) => {
    followUp.dueAt = dueAt[index % 2]!
  })
  show(<Today />)
  await screen.findAllByText(indianDay(now - 7 * 86_400_000))
  await screen.findAllByText(indianClock(dueAt[1]!))
})
