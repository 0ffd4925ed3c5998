const apiUrl = process.env.EXPO_PUBLIC_API_URL ?? 'http://localhost:4000/api'
/** What other apps can share with this one, alone or several at once, as an exported chat comes with its pictures. */
const sharedTypes = ['text/*', 'image/*', 'video/*', 'application/zip', 'application/pdf']
const webOrigin = new URL(process.env.EXPO_PUBLIC_WEB_ORIGIN ?? 'https://quorvane.test')

/**
 * The pages of our web site that the app shows itself, as `normalizeNativeIntent` leads to them. All others stay with
 * the browser: a link to them that came to the app would end on its first page.
 */
const workspace =
  'activity follow-ups imports inbox inventory kyc leads listings performance pipeline publications settings team team/leaderboard team/time-logging visits'
const ownPages = [
  ...['/broker', '/user', '/user/search', '/feedback', '/notification', '/post-property'],
  ...workspace.split(' ').map((name) => `/broker/${name}`),
]
const ownRecords = [
  ...['/property/', '/user/property/', '/locality/', '/project/', '/photos/'],
  ...['/broker/inventory/', '/broker/leads/'],
]

const version = process.env.EXPO_PUBLIC_APP_VERSION ?? '1.0.0'

/** @type {import('expo/config').ExpoConfig} */
module.exports = {
  name: 'Quorvane',
  slug: 'quorvane',
  scheme: 'quorvane',
  version,
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  platforms: ['android', 'web'],
  experiments: { typedRoutes: true, reactCompiler: true },
  web: { output: 'single', bundler: 'metro', favicon: './assets/favicon.png' },
  android: {
    package: 'app.quorvane.mobile',
    // The store takes a build only with a higher number than the last one: 1002003 for version 1.2.3.
    versionCode: version.split('.').reduce((code, part) => code * 1000 + Number.parseInt(part, 10), 0),
    // A restored database without its key could never be opened again.
    allowBackup: false,
    adaptiveIcon: { foregroundImage: './assets/icon-foreground.png', backgroundColor: '#5720D4' },
    // Without it the phone may bring a reminder up to an hour late.
    permissions: [
      'android.permission.SCHEDULE_EXACT_ALARM',
      // Speaking to the assistant.
      'android.permission.RECORD_AUDIO',
    ],
    blockedPermissions: ['android.permission.SYSTEM_ALERT_WINDOW', 'android.permission.WRITE_CONTACTS'],
    // From the console of Firebase; a build without it receives no push.
    googleServicesFile: process.env.EXPO_PUBLIC_GOOGLE_SERVICES_FILE || undefined,
    intentFilters: [
      {
        action: 'VIEW',
        autoVerify: true,
        data: [
          ...ownPages.map((path) => ({ path })),
          ...ownRecords.map((pathPrefix) => ({ pathPrefix })),
        ].map((page) => ({ scheme: 'https', host: webOrigin.hostname, ...page })),
        category: ['BROWSABLE', 'DEFAULT'],
      },
    ],
  },
  plugins: [
    ['expo-router', { root: 'src/app' }],
    [
      'expo-splash-screen',
      {
        image: './assets/splash.png',
        imageWidth: 160,
        backgroundColor: '#FAFAFF',
        dark: { backgroundColor: '#0B0D17' },
      },
    ],
    // The development server speaks plain http; a build for a real server does not allow it.
    ['expo-build-properties', { android: { usesCleartextTraffic: apiUrl.startsWith('http:') } }],
    ['expo-sqlite', { useSQLCipher: true }],
    ['expo-secure-store', { configureAndroidBackup: false }],
    './scripts/withoutBackup',
    './scripts/withFreshIntents',
    './scripts/withSteadyPages',
    './scripts/withOldStorage',
    './scripts/withBuildMemory',
    [
      'expo-notifications',
      { icon: './assets/notification-icon.png', color: '#5720D4', defaultChannel: 'default' },
    ],
    // Positions of a running shift, also while the app is closed.
    ['expo-location', { isAndroidBackgroundLocationEnabled: true }],
    [
      'expo-sharing',
      {
        android: {
          enabled: true,
          singleShareMimeTypes: sharedTypes,
          multipleShareMimeTypes: sharedTypes,
        },
      },
    ],
  ],
}
