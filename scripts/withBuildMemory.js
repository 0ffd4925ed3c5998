// Expo config plugin: a release build looks through every native package at once, for which the template's half a
// gigabyte of class memory is too little.
const { AndroidConfig, withGradleProperties } = require('expo/config-plugins')

module.exports = (config) =>
  withGradleProperties(config, (project) => {
    AndroidConfig.BuildProperties.updateAndroidBuildProperty(
      project.modResults,
      'org.gradle.jvmargs',
      '-Xmx4g -XX:MaxMetaspaceSize=1536m',
    )
    return project
  })
