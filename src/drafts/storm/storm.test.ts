import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import type { LocalMutation } from '@/session/database'
import { bundleForNode } from '../../../scripts/bundleNode'
import { DEMO_PASSWORD, type RunningServer, startServer } from '../../../server'
import { randomFrom } from './random'

const seed = Number(process.env.STORM_SEED ?? Math.floor(Math.random() * 1_000_000))
const random = randomFrom(seed)
const KILLS = 25
const WRITES_A_RUN = 40
const WRITES = KILLS * WRITES_A_RUN

interface Message {
  ready?: true
  tried?: string
  userId?: string
  stored?: string
  refused?: string
  reason?: string
  broken?: string
  rows?: LocalMutation[]
}

let server: RunningServer
let phoneProgram: string
const folder = mkdtempSync(join(tmpdir(), 'quorvane-storm-'))

beforeAll(async () => {
  phoneProgram = bundleForNode('src/drafts/storm/phone.ts', folder)
  server = await startServer({ quiet: true })
  const { inventory, requirements, leads, imports } = server.world
  const entries = []
  for (let n = 0; n < WRITES; n++) {
    inventory.push({ ...inventory[0]!, id: `inv-storm-${n}`, revision: 1 })
    requirements.push({ ...requirements[0]!, id: `requirement-storm-${n}` })
    leads.push({ ...leads[0]!, id: `lead-storm-${n}` })
    const updatedAt = '2026-01-01T00:00:00.000Z'
    entries.push({ ...imports[0]!.entries[0]!, id: `entry-storm-${n}`, extracted: [], updatedAt })
  }
  imports.push({ ...imports[0]!, id: 'import-storm', entries })
})
afterAll(async () => {
  await server.stop()
  rmSync(folder, { recursive: true, force: true })
})

function startPhone(hear: (message: Message) => void, ...args: string[]) {
  const phone = spawn(process.execPath, [phoneProgram, ...args], {
    env: { ...process.env, EXPO_PUBLIC_API_URL: server.url, QUORVANE_DATA_DIR: join(folder, 'data') },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const lines = createInterface(phone.stdout)
  lines.on('line', (line) => hear(JSON.parse(line)))
  const ended = Promise.all([
    new Promise((resolve) => phone.once('exit', resolve)),
    new Promise((resolve) => lines.once('close', resolve)),
  ])
  return { phone, ended }
}

const PATHS = [
  '/im*',
  '/inv*',
  '/follow-ups',
  '/visits',
  '/broker-*',
  '/owner/*',
  '/me/*',
  '/media/*',
  '/auth/refresh',
]

function makeTrouble() {
  const path = random.oneOf(PATHS)
  const cut = random.oneOf(['before', 'after', undefined] as const)
  const status = cut ? undefined : random.oneOf([409, 422, 429, 503])
  server.disturb({ path, cut, status, message: 'A storm is blowing' })
  if (random.chance(0.05)) server.expireTokens()
}

it(`brings every write to the server exactly once through a storm (STORM_SEED=${seed})`, async () => {
  const writers = new Map<string, string | undefined>()
  const stored = new Set<string>()
  const broken: string[] = []
  const sentByOthers: string[] = []
  const hear = ({ tried, userId, stored: mark, broken: failure }: Message) => {
    if (tried) writers.set(tried, userId)
    if (mark) stored.add(mark)
    if (failure) broken.push(failure)
  }
  const readRequests = () => {
    for (const { userId, body } of server.world.requests.splice(0)) {
      for (const mark of JSON.stringify(body ?? '').match(/#\d+#/g) ?? []) {
        if (userId && userId !== writers.get(mark)) sentByOthers.push(mark)
      }
    }
  }

  const weather = setInterval(() => {
    readRequests()
    if (server.world.troubles.length < 12) makeTrouble()
  }, 10)
  for (let run = 0; run < KILLS; run++) {
    let ready = () => {}
    const isReady = new Promise<void>((resolve) => {
      ready = resolve
    })
    const first = String(run * WRITES_A_RUN)
    const { phone, ended } = startPhone(
      (message) => (message.ready ? ready() : hear(message)),
      ...['storm', String(seed + run), first, DEMO_PASSWORD],
    )
    await Promise.race([isReady, ended])
    await sleep(random.upTo(900))
    phone.kill('SIGKILL')
    await ended
  }
  clearInterval(weather)
  server.world.troubles = []

  const reports: LocalMutation[][] = []
  const { ended } = startPhone(
    (message) => (message.rows ? reports.push(message.rows) : hear(message)),
    ...['settle', String(seed), '0', DEMO_PASSWORD],
  )
  await ended
  readRequests()

  const [afterStorm = [], settled = []] = reports
  const onPhone = (rows: LocalMutation[], mark: string) =>
    rows.filter(({ payload, file_uri }) => (payload + file_uri).includes(mark))
  const { inventory, imports, requirements, followUps, visits } = server.world
  const files = imports.map(({ file, ...batch }) => ({ ...batch, file: file?.name }))
  const arrivals = new Map<string, number>()
  const everything = JSON.stringify([inventory, files, requirements, followUps, visits])
  for (const mark of everything.match(/#\d+#/g) ?? []) arrivals.set(mark, (arrivals.get(mark) ?? 0) + 1)

  expect(broken).toEqual([])
  expect(sentByOthers).toEqual([])
  expect(stored.size).toBeGreaterThan(200)
  const lost = [...stored].filter((mark) => onPhone(afterStorm, mark).length !== 1)
  expect(lost).toEqual([])
  const withoutReason = afterStorm.filter(({ state, error }) => state === 'FAILED' && !error)
  expect(withoutReason).toEqual([])
  const doubled = [...arrivals].filter(([, times]) => times > 1)
  expect(doubled).toEqual([])
  const changedTwice = [...inventory, ...requirements].filter(
    ({ id, revision }) => id.includes('storm') && revision > 2,
  )
  expect(changedTwice).toEqual([])
  // Only a composer is never sent; everything else has arrived once the weather is fine.
  const missing = [...stored].filter((mark) => {
    const [row] = onPhone(settled, mark)
    return row?.kind === 'CAPTURE_COMPOSE'
      ? row.state !== 'FAILED'
      : row?.state !== 'SYNCED' || !arrivals.has(mark)
  })
  const told = missing.map((mark) => {
    const [row] = onPhone(settled, mark)
    return `${mark} ${row?.kind} ${row?.state} ${row?.error}, arrived ${arrivals.get(mark) ?? 0} times`
  })
  expect(told).toEqual([])
}, 90_000)
