import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DEMO_PASSWORD, startServer } from './index'
import { type AuthSession, demoAccounts } from './seed/accounts'

const LOOPBACK = '127.0.0.1'
const port = Number(process.env.PORT ?? 4000)
const host = process.env.HOST || LOOPBACK
// On an address that others can reach, the well-known password would let anyone in.
const password =
  process.env.DEMO_PASSWORD || (host === LOOPBACK ? DEMO_PASSWORD : crypto.randomUUID().slice(0, 8))

const FOLDER = join(__dirname, '../tmp')
const SIGNED_IN = join(FOLDER, `signed-in-${port}.json`)

/** Who was signed in when the server stopped: it starts again whenever its code changes. */
function signedInBefore(): AuthSession[] | undefined {
  try {
    return JSON.parse(readFileSync(SIGNED_IN, 'utf8'))
  } catch {
    return undefined
  }
}

function keepSignedIn(sessions: AuthSession[]) {
  mkdirSync(FOLDER, { recursive: true })
  writeFileSync(SIGNED_IN, JSON.stringify(sessions), { mode: 0o600 })
}

async function main() {
  const server = await startServer({ port, host, password }).catch((error: NodeJS.ErrnoException) => {
    const reasons: Record<string, string> = {
      EADDRINUSE: `Port ${port} is taken. Stop the program that uses it, or choose another: PORT=${port + 1}`,
      EADDRNOTAVAIL: `This machine has no address ${host}. Leave HOST out to listen on this machine only.`,
      EACCES: `Port ${port} needs special rights. Choose one above 1024, for example PORT=4000.`,
    }
    console.error(reasons[error.code ?? ''] ?? `The server cannot start: ${error.message}`)
    process.exit(1)
  })

  server.world.sessions = signedInBefore() ?? server.world.sessions

  const widest = Math.max(...demoAccounts.map(({ email }) => email.length))
  console.log(`Quorvane's local server: ${server.url}\n`)
  console.log(`Sign in with one of these and the password ${password}`)
  for (const { email, shows } of demoAccounts) console.log(`  ${email.padEnd(widest)}  ${shows}`)
  console.log('\nE-mail codes appear here. The data begins anew with each start.')

  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => {
      keepSignedIn(server.world.sessions)
      server.stop().finally(() => process.exit(0))
    })
  }
}

main()
