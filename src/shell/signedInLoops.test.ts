import { setForeground } from '@/device/appState.node'
import { notificationService as phone } from '@/device/notifications.node'
import { serverPort } from '@/device/settings.node'
import { api } from '@/session/client'
import { authStore, type Session } from '@/session/store'
import { DEMO_PASSWORD, type RunningServer, startServer } from '../../server'
import { staleKeys, startPushLoop } from './signedInLoops'

let server: RunningServer
let stop = () => {}

beforeAll(async () => {
  server = await startServer({ port: serverPort, quiet: true })
})
afterAll(() => server.stop())
afterEach(() => {
  stop()
  setForeground(true)
})

const tokens = () => server.world.pushTokens.map(({ token }) => token)

async function until(holds: () => boolean) {
  const end = Date.now() + 3000
  while (!holds()) {
    if (Date.now() > end) throw new Error(`Still not: ${holds}`)
    await new Promise((resolve) => setTimeout(resolve, 5))
  }
}

test('a phone registers once the app is open, asks once, and follows a new token', async () => {
  const body = { email: 'agent@aravali.example', password: DEMO_PASSWORD }
  await authStore.set(await api<Session>('/auth/login', { auth: false, body }))
  phone.permission = { granted: false, canAskAgain: true }
  phone.answer = false

  setForeground(false)
  stop = startPushLoop()
  expect(phone.asked).toBe(0)

  setForeground(true)
  await until(() => phone.asked === 1)
  // Asked again, the person would only be annoyed.
  phone.permission = { granted: false, canAskAgain: true }
  await new Promise((resolve) => setTimeout(resolve, 50))
  setForeground(true)
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(phone.asked).toBe(1)

  phone.permission = { granted: true, canAskAgain: true }
  setForeground(true)
  await until(() => tokens().includes('ExponentPushToken[device-token]'))
  for (const listener of phone.tokenListeners) listener('renewed')
  await until(() => tokens().includes('ExponentPushToken[renewed]'))

  stop()
  expect(phone.tokenListeners.size).toBe(0)
})

test.each([
  [undefined, ['notifications']],
  [{ kind: 'LEAD_ASSIGNED' }, ['notifications', 'leads']],
  [{ kind: 'LEAD_ASSIGNMENT_DECLINED', leadId: 'L7' }, ['notifications', 'leads', 'lead L7']],
  [
    { kind: 'INVENTORY_ACCESS_GRANTED' },
    ['notifications', 'ledger', 'ledger-item', 'inventory-folder-items', 'inventory-access'],
  ],
  [{ kind: 7 }, ['notifications']],
])('%j makes %j old', (event, keys) => {
  expect(staleKeys(event).map((key) => key.join(' '))).toEqual(keys)
})
