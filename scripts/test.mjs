// Everything that must hold before a change lands, in the order in which it fails fastest.
import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const env = { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1', EXPO_OFFLINE: '1', FORCE_COLOR: '0' }
const results = ['checks', 'journeys'].map((name) => join(tmpdir(), `quorvane-${process.pid}-${name}.json`))
const jest = (projects, output) =>
  `jest --selectProjects ${projects} --json --outputFile=${output} --testLocationInResults`

const steps = [
  ['Types', 'expo customize tsconfig.json && tsc --noEmit'],
  ['Lint', 'biome check --error-on-warnings .'],
  ['Tests', jest('logic screens', results[0])],
  ['Android bundle', 'expo export -p android --output-dir dist/android'],
  ['Browser build', 'expo export -p web --output-dir dist/web'],
  ['Journeys', jest('journeys', results[1])],
]

function summary() {
  let passed = 0
  let failed = 0
  for (const file of results) {
    try {
      const result = JSON.parse(readFileSync(file, 'utf8'))
      passed += result.numPassedTests
      failed += result.numFailedTests + result.numRuntimeErrorTestSuites
      rmSync(file)
    } catch {
      // That step did not run.
    }
  }
  console.log(`\n${passed} passed, ${failed} failed`)
}

for (const [title, command] of steps) {
  const start = Date.now()
  console.log(`\n▸ ${title}`)
  // jest prints its report to stderr and the JSON to the file, so its stdout has nothing to add.
  const stdout = command.startsWith('jest') ? 'ignore' : 'inherit'
  const { status } = spawnSync('npx', ['--no-install', 'sh', '-c', command], {
    env,
    stdio: ['ignore', stdout, 'inherit'],
  })
  console.log(
    `  ${title}: ${status === 0 ? 'ok' : 'FAILED'} after ${Math.round((Date.now() - start) / 1000)} s`,
  )
  if (status !== 0) {
    summary()
    process.exit(1)
  }
}
summary()
