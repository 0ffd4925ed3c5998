import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, statSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'
import { type Browser, chromium } from 'playwright-core'
import type { Session } from '@/session/store'
import { findBrowser } from './browser'

/** Makes a release build of the app into `folder`. */
export function buildApp(
  platform: 'android' | 'web',
  folder: string,
  settings: Record<string, string> = {},
  options: string[] = [],
) {
  execFileSync(
    'npx',
    ['--no-install', 'expo', 'export', '-p', platform, '--output-dir', folder, ...options],
    {
      env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1', EXPO_OFFLINE: '1', ...settings },
      stdio: 'ignore',
    },
  )
}

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.wasm': 'application/wasm',
}

/** Serves a browser build on this machine; every path that is no file is a page of the app. */
export async function serveSite(folder: string) {
  const server = createServer((request, reply) => {
    const { pathname } = new URL(request.url ?? '/', 'http://site')
    const file = join(folder, decodeURIComponent(pathname))
    const served = existsSync(file) && statSync(file).isFile() ? file : join(folder, 'index.html')
    reply.setHeader('content-type', TYPES[extname(served)] ?? 'application/octet-stream')
    reply.end(readFileSync(served))
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  const { port } = server.address() as AddressInfo
  return { origin: `http://127.0.0.1:${port}`, stop: () => server.close() }
}

/** The browser that shows a build. A build calls port 4000; here that is the server at `serverPort`. */
export const openBrowser = (serverPort = 4000) =>
  chromium.launch({
    executablePath: findBrowser() ?? undefined,
    args: [`--host-resolver-rules=MAP localhost:4000 127.0.0.1:${serverPort}`],
  })

export interface Phone {
  dark?: boolean
  width?: number
  height?: number
  /** Already signed in as this person. */
  session?: Session
}

/** A phone of its own in the browser, for the build that is served at `origin`. */
export const newPhone = (
  browser: Browser,
  origin: string,
  { dark, width = 390, height = 844, session }: Phone,
) =>
  browser.newContext({
    viewport: { width, height },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'en-IN',
    timezoneId: 'Asia/Kolkata',
    colorScheme: dark ? 'dark' : 'light',
    storageState: session && {
      cookies: [],
      origins: [{ origin, localStorage: [{ name: 'qvn.session', value: JSON.stringify(session) }] }],
    },
  })
