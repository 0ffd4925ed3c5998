import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Where plain Node keeps what a phone would: files, databases and the secure store.
 * Set QUORVANE_DATA_DIR to keep it over a restart; otherwise it goes with the process.
 */
export const dataDirectory = process.env.QUORVANE_DATA_DIR ?? temporaryDirectory()

function temporaryDirectory() {
  const directory = mkdtempSync(join(tmpdir(), 'quorvane-'))
  process.once('exit', () => rmSync(directory, { recursive: true, force: true }))
  return directory
}

export function dataFolder(name: string) {
  const folder = join(dataDirectory, name)
  mkdirSync(folder, { recursive: true })
  return folder
}
