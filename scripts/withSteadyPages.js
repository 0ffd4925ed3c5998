// Expo config plugin: whoever changes the phone's letter size or language comes back to the page that was open.
// Android would start the activity anew; React Native lays its texts out again by itself.
const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

module.exports = (config) =>
  withAndroidManifest(config, (project) => {
    const { $: activity } = AndroidConfig.Manifest.getMainActivityOrThrow(project.modResults)
    const changes = activity['android:configChanges'].split('|')
    // Each once, also in a project that was made before.
    activity['android:configChanges'] = [
      ...new Set([...changes, 'fontScale', 'locale', 'layoutDirection']),
    ].join('|')
    return project
  })
