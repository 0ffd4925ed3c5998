// CommonJS, because the journeys load it too.
const { execFileSync } = require('node:child_process')
const { existsSync } = require('node:fs')
const { delimiter, join } = require('node:path')

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** The Chromium for journeys, benches and screenshots: the setting CHROMIUM, else PATH, else the test tool's own. */
function findBrowser() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of NAMES) if (existsSync(join(folder, name))) return join(folder, name)
  }
  try {
    const { chromium } = require('playwright-core')
    if (existsSync(chromium.executablePath())) return chromium.executablePath()
  } catch {
    // Before the first install there is no test tool to ask.
  }
  return null
}

/** Finds or installs a browser; null when no way worked. */
function installBrowser() {
  const found = findBrowser()
  if (found) return found
  const attempts = [['npx', ['playwright-core', 'install', 'chromium']]]
  if (process.getuid?.() === 0)
    attempts.unshift(['sh', ['-c', 'apt-get update && apt-get install -y chromium']])
  for (const [command, args] of attempts) {
    console.log(`Installing a browser for the journeys: ${command} ${args.join(' ')}`)
    try {
      execFileSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'] })
      const installed = findBrowser()
      if (installed) return installed
    } catch {
      // The next way may still work.
    }
  }
  return null
}

module.exports = { findBrowser, installBrowser }
