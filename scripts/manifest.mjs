// Generates the native Android project and checks what its manifest promises to the phone.
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'

const ALLOWED_PERMISSIONS = new Set(
  [
    'INTERNET',
    'ACCESS_NETWORK_STATE',
    'POST_NOTIFICATIONS',
    'RECEIVE_BOOT_COMPLETED',
    'SCHEDULE_EXACT_ALARM',
    'VIBRATE',
    'WAKE_LOCK',
    'CAMERA',
    'RECORD_AUDIO',
    'MODIFY_AUDIO_SETTINGS',
    'ACCESS_COARSE_LOCATION',
    'ACCESS_FINE_LOCATION',
    'ACCESS_BACKGROUND_LOCATION',
    'FOREGROUND_SERVICE',
    'FOREGROUND_SERVICE_LOCATION',
    'READ_CONTACTS',
  ].map((name) => `android.permission.${name}`),
)

execFileSync(
  'npx',
  [
    '--no-install',
    'expo',
    'prebuild',
    '-p',
    'android',
    '--no-install',
    '--clean',
    '--template',
    'expo-template-bare-minimum@56.0.37',
  ],
  {
    env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1', EXPO_OFFLINE: '1', EXPO_NO_GIT_STATUS: '1' },
    stdio: 'inherit',
  },
)
const MAIN = 'android/app/src/main'
const manifest = readFileSync(`${MAIN}/AndroidManifest.xml`, 'utf8')
const rulesFile = `${MAIN}/res/xml/data_extraction_rules.xml`
const rules = existsSync(rulesFile) ? readFileSync(rulesFile, 'utf8') : ''
rmSync('android', { recursive: true })

const problems = []
const expectText = (text, what) => manifest.includes(text) || problems.push(`${what} is missing (${text})`)
expectText('android:allowBackup="false"', 'The switched-off backup')
expectText('android:fullBackupContent="false"', 'The switched-off backup of older phones')
expectText('android:dataExtractionRules="@xml/data_extraction_rules"', 'The rules for moving to a new phone')
for (const way of ['cloud-backup', 'device-transfer']) {
  const part = rules.match(new RegExp(`<${way}>(.*?)</${way}>`, 's'))?.[1] ?? ''
  for (const place of ['root', 'file', 'database', 'sharedpref', 'external']) {
    if (!part.includes(`<exclude domain="${place}" path="."/>`)) problems.push(`${way} may copy "${place}"`)
  }
  if (part.includes('<include')) problems.push(`${way} includes something`)
}
expectText('android.permission.ACCESS_BACKGROUND_LOCATION"', 'The position during a shift')
expectText('android.permission.FOREGROUND_SERVICE_LOCATION"', 'The notice during a shift')
expectText('android.permission.READ_CONTACTS"', 'The phone book that people share')
expectText('android:scheme="quorvane"', 'The scheme of the app links')
expectText('android.intent.action.SEND"', 'The share intent')
expectText('android.intent.action.SEND_MULTIPLE"', 'The share intent for several files')
for (const [tag, name] of manifest.matchAll(/<uses-permission[^>]*android:name="([^"]+)"[^>]*>/g)) {
  if (!tag.includes('tools:node="remove"') && !ALLOWED_PERMISSIONS.has(name))
    problems.push(`${name} is not used by the product`)
}
if (problems.length > 0) {
  console.error(`The Android manifest is wrong:\n- ${problems.join('\n- ')}`)
  process.exit(1)
}
console.log('The Android manifest is as it should be.')
