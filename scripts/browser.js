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

const isRoot = process.getuid?.() === 0

/** Whether the command could be carried out. */
function install(what, command, ...args) {
  console.log(`Installing ${what}: ${command} ${args.join(' ')}`)
  try {
    execFileSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'] })
    return true
  } catch {
    return false
  }
}
const installPackage = (what, name) =>
  isRoot && install(what, 'sh', '-c', `apt-get update && apt-get install -y ${name}`)

/** Finds or installs a browser; null when no way worked. */
function installBrowser() {
  if (!findBrowser()) installPackage('a browser for the journeys', 'chromium')
  if (!findBrowser()) install('a browser for the journeys', 'npx', 'playwright-core', 'install', 'chromium')
  installFonts()
  return findBrowser()
}

/** Without them the Indian scripts and emoji are boxes in the screenshots. */
const FONTS = { 'fonts-noto-core': ':lang=hi', 'fonts-noto-color-emoji': ':lang=und-zsye' }

function installFonts() {
  for (const [name, covers] of Object.entries(FONTS)) {
    try {
      if (execFileSync('fc-list', [covers], { encoding: 'utf8' })) continue
    } catch {
      // No way to ask here: a desktop other than Linux brings its own fonts.
      if (process.platform !== 'linux') return
    }
    installPackage('fonts for the screenshots', name)
  }
}

module.exports = { findBrowser, installBrowser }
