// Simulates a phone for the Android build's script. Expo's and our own native modules have the members that their
// Kotlin source defines; using any other member is reported as a problem. Most calls return nothing or never resolve.
const { execFileSync } = require('node:child_process')
const { existsSync, readFileSync } = require('node:fs')
const http = require('node:http')
const vm = require('node:vm')

const screen = { width: 390, height: 844, scale: 2, fontScale: 1, densityDpi: 320 }
const frame = { x: 0, y: 0, width: screen.width, height: screen.height }
const insets = { top: 24, left: 0, right: 0, bottom: 16 }
const never = () => new Promise(() => {})

/** The Kotlin source of each linked native module, by the name under which the app requires it. */
function readKotlin() {
  const tool = 'node_modules/expo-modules-autolinking/bin/expo-modules-autolinking.js'
  const linked = execFileSync(process.execPath, [tool, 'resolve', '-p', 'android', '--json'])
  const files = JSON.parse(linked).modules.flatMap(({ projects }) =>
    projects.flatMap(({ sourceDir, modules }) =>
      modules.map(({ classifier }) => `${sourceDir}/src/main/java/${classifier.replaceAll('.', '/')}.kt`),
    ),
  )
  const named = files.filter(existsSync).map((file) => {
    const text = readFileSync(file, 'utf8')
    const [, name, constant] = text.match(/\bName\((?:"(\w+)"|(\w+))\)/) ?? []
    return [name ?? text.match(new RegExp(`${constant} = "(\\w+)"`))?.[1], text]
  })
  return Object.fromEntries(named)
}

class Emitter {
  ViewPrototypes = {}
  addListener() {
    return { remove() {} }
  }
  removeListener() {}
  removeListeners() {}
  startObserving() {}
  stopObserving() {}
  emit() {}
  release() {}
}

/** An empty database. */
class Statement extends Emitter {
  runAsync = async () => ({ lastInsertRowId: 0, changes: 0, firstRowValues: [] })
  stepAsync = async () => null
  getColumnNamesAsync = async () => []
  finalizeAsync = async () => {}
}
class Database extends Emitter {
  initAsync = async () => {}
  execAsync = async () => {}
  prepareAsync = async () => {}
}

/**
 * `server` receives the build's requests, and `session` is stored on the phone. `onProblem` receives missing native
 * members and the errors that the app reports, `onDrawn` the rendered views. `watch` may wrap each module's factory.
 * @typedef {(...args: any[]) => void} Factory
 * @param {{ server?: string, session?: object, onProblem?: (problem: unknown) => void,
 *   onDrawn?: (views: any[]) => void, watch?: (factory: Factory) => Factory }} options
 */
function makePhone({
  server,
  session,
  onProblem = () => {},
  onDrawn = () => {},
  watch = (factory) => factory,
}) {
  /** Short timers, and requests without a response yet. */
  const awaited = new Set()
  let isOff = false
  const timer =
    (begin) =>
    (act, ms, ...values) => {
      const id = begin(() => {
        awaited.delete(id)
        if (!isOff) act(...values)
      }, ms)
      if (begin === setTimeout && !(ms > 50)) awaited.add(id)
      return id
    }
  const stopTimer = (id) => {
    awaited.delete(id)
    clearTimeout(id)
  }
  const soon = timer(setTimeout)

  class NativeResponse extends Emitter {
    get status() {
      return this.received.statusCode
    }
    get _rawHeaders() {
      return Object.entries(this.received.headers).map(([name, value]) => [name, String(value)])
    }
    text = async () => this.content.toString()
    arrayBuffer = async () => new Uint8Array(this.content).buffer
  }
  class NativeRequest extends Emitter {
    constructor(response) {
      super()
      this.response = response
    }
    async start(address, { method, headers }, body) {
      const { pathname, search } = new URL(address)
      if (pathname.endsWith('/client-errors')) onProblem(JSON.parse(Buffer.from(body)).stack)
      awaited.add(this)
      try {
        const url = new URL(pathname + search, server)
        this.response.received = await new Promise((done, fail) => {
          const call = http.request(url, { method, headers: Object.fromEntries(headers) })
          call
            .on('error', fail)
            .on('response', done)
            .end(body ?? undefined)
        })
        this.response.content = Buffer.concat(await this.response.received.toArray())
      } finally {
        awaited.delete(this)
      }
    }
    cancel() {}
  }

  const stored = { 'qvn.session': session && JSON.stringify(session), 'qvn.drafts.key.v1': '0'.repeat(64) }
  const manifest = JSON.stringify({ name: 'Quorvane', slug: 'quorvane', scheme: 'quorvane' })
  const answers = {
    ExpoAsset: { downloadAsync: async (address) => address },
    ExpoFetchModule: { NativeRequest, NativeResponse },
    ExpoFontLoader: { getLoadedFonts: () => [], loadAsync: async () => {} },
    ExpoLocalization: { getLocales: () => [{ languageCode: 'en', languageTag: 'en-IN' }] },
    ExpoLocation: { hasStartedLocationUpdatesAsync: async () => false },
    ExpoNotificationPermissionsModule: { getPermissionsAsync: async () => ({ granted: false }) },
    ExpoNotificationPresenter: { getPresentedNotificationsAsync: async () => [] },
    ExpoNotificationScheduler: { getAllScheduledNotificationsAsync: async () => [] },
    ExpoNotificationsEmitter: { getLastNotificationResponse: () => null },
    ExpoSecureStore: {
      getValueWithKeyAsync: async (key) => stored[key] ?? null,
      setValueWithKeyAsync: async () => {},
      deleteValueWithKeyAsync: async () => {},
    },
    ExpoSQLite: {
      defaultDatabaseDirectory: '/data',
      ensureDatabasePathExistsAsync: async () => {},
      ...{ NativeDatabase: Database, NativeStatement: Statement },
    },
    FileSystem: { documentDirectory: 'file:///files/', cacheDirectory: 'file:///cache/' },
    QuorvaneSharedItems: { list: () => [] },
  }
  const kotlin = readKotlin()

  /** A native module with the members that `Class`, `AsyncFunction` and `Function` define in its Kotlin source. */
  function native(module, own = new Emitter(), known = {}) {
    const text = kotlin[module]
    const defines = (kind, name) => new RegExp(`\\b${kind}(<.*>)?\\(("${name}"|${name}::)`).test(text)
    return new Proxy(own, {
      get(_, name) {
        // Constants of other platforms, and names that JavaScript and Expo look up on every object.
        if (name in own || typeof name === 'symbol' || /^([A-Z_]+|__.*|then|toJSON)$/.test(name))
          return own[name]
        if (!text.includes(`"${name}"`) && !text.includes(`${name}::`))
          return void onProblem(`Android has no ${name} in ${module}`)
        if (!(name in known)) {
          if (defines('AsyncFunction', name)) known[name] = never
          else if (defines('Function', name)) known[name] = () => {}
          else if (defines('Class', name))
            known[name] = function Shared(uri) {
              return native(module, Object.assign(Reflect.construct(Emitter, [], new.target), { uri }))
            }
        }
        return known[name]
      },
    })
  }
  const made = { ExponentConstants: { manifest, executionEnvironment: 'bare' } }
  const modules = new Proxy(made, {
    get(_, name) {
      if (!made[name] && kotlin[name]) made[name] = native(name, undefined, answers[name])
      return made[name]
    },
  })

  const reactModules = {
    Appearance: { getColorScheme: () => 'light' },
    DeviceInfo: { getConstants: () => ({ Dimensions: { window: screen, screen } }) },
    ExceptionsManager: { reportException() {} },
    IntentAndroid: { getInitialURL: async () => null },
    NativeDOMCxx: { linkRootNode: () => null },
    NativeMicrotasksCxx: { queueMicrotask },
    NativeReactNativeFeatureFlagsCxx: new Proxy({}, { get: () => () => false }),
    PlatformConstants: { getConstants: () => ({ Version: 34, reactNativeVersion: { major: 0, minor: 85 } }) },
    SourceCode: { getConstants: () => ({ scriptURL: 'file:///index.android.bundle' }) },
  }
  function reactModule(module) {
    if (/^Expo|Cxx$/.test(module) && !reactModules[module]) return null
    const known = { getConstants: () => ({}), ...reactModules[module] }
    return new Proxy(known, { get: (_, name) => reactModules[module]?.[name] ?? known[name] ?? never })
  }

  const events = []
  let sendEvent
  const views = {
    createNode(_tag, _name, _root, props, instance) {
      if (_name === 'RNCSafeAreaProvider') events.push([instance, 'topInsetsChange', { insets, frame }])
      if (props?.onLayout) events.push([instance, 'topLayout', { layout: frame }])
      return { props, children: [] }
    },
    cloneNode: (node) => ({ ...node }),
    cloneNodeWithNewChildren: (node) => ({ ...node, children: [] }),
    cloneNodeWithNewProps: (node, props) => ({ ...node, props: { ...node.props, ...props } }),
    cloneNodeWithNewChildrenAndProps: (node, props) => ({ children: [], props: { ...node.props, ...props } }),
    appendChild: (node, child) => node.children.push(child),
    createChildSet: () => [],
    appendChildToSet: (set, child) => set.push(child),
    completeRoot(_root, set) {
      onDrawn(set)
      for (const event of events.splice(0)) soon(() => sendEvent(...event))
    },
    registerEventHandler(handler) {
      sendEvent = handler
    },
    measure: (_, tell) => tell(0, 0, frame.width, frame.height, 0, 0),
    measureInWindow: (_, tell) => tell(0, 0, frame.width, frame.height),
    ...{ dispatchCommand() {}, setNativeProps() {}, sendAccessibilityEvent() {} },
    unstable_getCurrentEventPriority: () => 32,
    ...{ unstable_DefaultEventPriority: 32, unstable_DiscreteEventPriority: 2 },
    ...{ unstable_ContinuousEventPriority: 8, unstable_IdleEventPriority: 2 ** 28 },
  }
  const animations = {
    getStaticFeatureFlag: (name) => name === 'USE_SYNCHRONIZABLE_FOR_MUTABLES',
    synchronizableGetBlocking: () => false,
  }
  const animated = new Proxy(animations, { get: (_, name) => animations[name] ?? (() => ({})) })

  const callable = {}
  const phone = {
    ...{ performance, TextEncoder, TextDecoder, queueMicrotask },
    console: { log() {}, info() {}, debug() {}, warn() {}, error() {} },
    ...{
      setTimeout: soon,
      setInterval: timer(setInterval),
      setImmediate: (act, ...values) => soon(act, 0, ...values),
    },
    ...{ clearTimeout: stopTimer, clearInterval: stopTimer, clearImmediate: stopTimer },
    requestAnimationFrame: (draw) => soon(() => draw(performance.now()), 16),
    cancelAnimationFrame: stopTimer,
    RN$Bridgeless: true,
    RN$registerCallableModule: (name, get) => {
      callable[name] = get
    },
    nativeModuleProxy: {},
    __turboModuleProxy: reactModule,
    nativeFabricUIManager: views,
    ...{ __workletsModuleProxy: animated, __reanimatedModuleProxy: animated },
    expo: {
      ...{ EventEmitter: Emitter, modules },
      NativeModule: class extends Emitter {},
      SharedObject: class extends Emitter {},
      SharedRef: class extends Emitter {},
      getViewConfig(module) {
        if (!/\bView\(/.test(kotlin[module])) onProblem(`Android has no view in ${module}`)
        return { validAttributes: {}, directEventTypes: {} }
      },
    },
  }
  phone.global = phone.window = phone.self = phone
  let define
  Object.defineProperty(phone, '__d', {
    get: () => define,
    set(original) {
      define = (factory, ...rest) => original(watch(factory), ...rest)
    },
  })
  vm.createContext(phone)
  return {
    globals: phone,
    start(script) {
      script.runInContext(phone)
      callable.AppRegistry().runApplication('main', { rootTag: 1, initialProps: {}, fabric: true })
    },
    isBusy: () => awaited.size > 0,
    switchOff() {
      isOff = true
    },
  }
}

const wordsOf = (node) => node.props?.text ?? node.children.map(wordsOf).filter(Boolean).join(' · ')

module.exports = { makePhone, wordsOf }
