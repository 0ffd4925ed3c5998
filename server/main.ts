import { DEMO_PASSWORD, startServer } from './index'
import { demoAccounts } from './seed/accounts'

const LOOPBACK = '127.0.0.1'
const port = Number(process.env.PORT ?? 4000)
const host = process.env.HOST || LOOPBACK
// On an address that others can reach, the well-known password would let anyone in.
const password =
  process.env.DEMO_PASSWORD || (host === LOOPBACK ? DEMO_PASSWORD : crypto.randomUUID().slice(0, 8))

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

  const widest = Math.max(...demoAccounts.map(({ email }) => email.length))
  console.log(`Quorvane's local server: ${server.url}\n`)
  console.log(`Sign in with one of these and the password ${password}`)
  for (const { email, shows } of demoAccounts) console.log(`  ${email.padEnd(widest)}  ${shows}`)
  console.log('\nE-mail codes appear here. All data is gone when the server stops.')

  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => server.stop().finally(() => process.exit(0)))
  }
}

main()
