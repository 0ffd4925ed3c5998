// Starts the local server and the app with live reload; stopping one stops both.
import { spawn } from 'node:child_process'
import { createServer } from 'node:net'

const API_PORT = Number(process.env.PORT ?? 4000)
const APP_PORT = Number(process.env.APP_PORT ?? 8081)

function isFree(port) {
  return new Promise((resolve) => {
    const probe = createServer()
    probe.once('error', () => resolve(false))
    probe.listen(port, () => probe.close(() => resolve(true)))
  })
}

for (const [port, setting] of [
  [API_PORT, 'PORT'],
  [APP_PORT, 'APP_PORT'],
]) {
  if (await isFree(port)) continue
  console.error(
    `Port ${port} is taken. Stop what uses it, or choose another: ${setting}=${port + 10} npm start`,
  )
  process.exit(1)
}

const localApi = `http://localhost:${API_PORT}/api`
const env = {
  // Maps too work without internet.
  ...(process.env.EXPO_PUBLIC_API_URL ? null : { EXPO_PUBLIC_OSM_TILES_URL: `${localApi}/tiles` }),
  ...process.env,
  PORT: String(API_PORT),
  // A shared link opens in the app of this machine.
  SITE_URL: process.env.SITE_URL ?? `http://localhost:${APP_PORT}`,
  EXPO_NO_TELEMETRY: '1',
  // The versions are chosen; newer ones are no advice to follow.
  EXPO_NO_DEPENDENCY_VALIDATION: '1',
  EXPO_PUBLIC_API_URL: process.env.EXPO_PUBLIC_API_URL ?? localApi,
}
const children = []
let stopping = false

function stop(code) {
  if (stopping) return
  stopping = true
  for (const child of children) {
    try {
      child.kill('SIGTERM')
    } catch {
      // It has already ended.
    }
  }
  setTimeout(() => process.exit(code), 300)
}

function run(command, args, options) {
  const child = spawn(command, args, { env, ...options })
  child.on('exit', (code) => stop(code ?? 0))
  children.push(child)
  return child
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => stop(0))

const server = run(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
  stdio: ['ignore', 'pipe', 'inherit'],
})
server.stdout.once('data', () => {
  console.log(`\nQuorvane opens at http://localhost:${APP_PORT}. The first page takes up to a minute.\n`)
  // Expo reads the keyboard ("a" opens a connected phone), so it stays in the terminal's own process group.
  run('node_modules/.bin/expo', ['start', '--port', String(APP_PORT)], { stdio: 'inherit' })
})
server.stdout.pipe(process.stdout)
