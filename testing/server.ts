import { serverPort } from '@/device/settings.node'
import { queryClient } from '@/session/queryClient'
import { authStore } from '@/session/store'
import { type RunningServer, startServer } from '../server'

/** The running server with its world and its troubles. */
export let server: RunningServer

/** Call once at the top of a test file: the server that the app under test talks to, anew for every test. */
export function setUpServer() {
  beforeAll(async () => {
    server = await startServer({ port: serverPort, quiet: true })
  })
  beforeEach(() => server.reset())
  afterAll(() => {
    queryClient.clear()
    return server.stop()
  })
}

/** The app is signed in as this person, without the form. */
export const signIn = (email: string) => authStore.set(server.signIn(email))

/** Waits for what happens by itself. */
export async function until(holds: () => unknown) {
  const end = Date.now() + 10_000
  while (!holds()) {
    if (Date.now() > end) throw new Error(`Still not: ${holds}`)
    await new Promise((resolve) => setTimeout(resolve, 5))
  }
}
