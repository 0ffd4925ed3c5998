import { serverPort } from '@/device/settings.node'
import { api } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { authStore, type Session } from '@/session/store'
import { DEMO_PASSWORD, type RunningServer, startServer } from '../server'

/** The running server with its world and its troubles. */
export let server: RunningServer

/** Call once at the top of a test file: the server that the app under test talks to, anew for every test. */
export function setUpServer() {
  beforeAll(async () => {
    server = await startServer({ port: serverPort, quiet: true })
  })
  beforeEach(() => {
    // What the app remembers is from the world of the test before.
    queryClient.clear()
    server.reset()
  })
  afterAll(() => {
    queryClient.clear()
    return server.stop()
  })
}

/** Signs the app in as its form does. */
export async function signIn(email: string) {
  const body = { email, password: DEMO_PASSWORD }
  await authStore.set(await api<Session>('/auth/login', { auth: false, body }))
  // A test that looks at the requests means those of its own steps.
  server.world.requests = server.world.requests.filter(({ path }) => path !== '/auth/login')
}

/** For a call that is `held`: it stays on its way until the test lets it go on. */
export function hold() {
  let letGo = () => {}
  const held = new Promise<void>((resolve) => {
    letGo = resolve
  })
  return { held, letGo }
}

/** Waits for what happens by itself. */
export async function until(holds: () => unknown) {
  const end = Date.now() + 10_000
  while (!(await holds())) {
    if (Date.now() > end) throw new Error(`Still not: ${holds}`)
    await new Promise((resolve) => setTimeout(resolve, 5))
  }
}
