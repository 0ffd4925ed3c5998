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
function readKotlinSources() {
  const tool = 'node_modules/expo-modules-autolinking/bin/expo-modules-autolinking.js'
  const linked = execFileSync(process.execPath, [tool, 'resolve', '-p', 'android', '--json'])
  const files = JSON.parse(linked).modules.flatMap(({ projects }) =>
    projects.flatMap(({ sourceDir, modules }) =>
      modules.map(({ classifier }) => `${sourceDir}/src/main/java/${classifier.replaceAll('.', '/')}.kt`),
    ),
  )
  const named = files.filter(existsSync).map((file) => {
    const text = readFileSync(file, 'utf8')
    // The name is a string, or a constant that is defined in the same file.
    const [, name, constant] = text.match(/\bName\((?:"(\w+)"|(\w+))\)/) ?? []
    return [name ?? text.match(new RegExp(`${constant} = "(\\w+)"`))?.[1], text]
  })
  return Object.fromEntries(named)
}

/** The base of Expo's native objects. */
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

// An empty database.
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
  /** The phone is busy while there are short timers, or requests without a response. */
  const pendingWork = new Set()
  let isOff = false
  /** Makes the phone's own `setTimeout` or `setInterval`. */
  const makeTimer =
    (startTimer) =>
    (callback, ms, ...args) => {
      const id = startTimer(() => {
        pendingWork.delete(id)
        if (!isOff) callback(...args)
      }, ms)
      // `ms` may be undefined, which is short too.
      const isShort = !(ms > 50)
      if (startTimer === setTimeout && isShort) pendingWork.add(id)
      return id
    }
  const stopTimer = (id) => {
    pendingWork.delete(id)
    clearTimeout(id)
  }
  const phoneSetTimeout = makeTimer(setTimeout)

  // Expo's `fetch` uses these two classes.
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
      // The app reports its crashes to this address.
      if (pathname.endsWith('/client-errors')) onProblem(JSON.parse(Buffer.from(body)).stack)
      pendingWork.add(this)
      try {
        const url = new URL(pathname + search, server)
        this.response.received = await new Promise((resolve, reject) => {
          const request = http.request(url, { method, headers: Object.fromEntries(headers) })
          request
            .on('error', reject)
            .on('response', resolve)
            .end(body ?? undefined)
        })
        this.response.content = Buffer.concat(await this.response.received.toArray())
      } finally {
        pendingWork.delete(this)
      }
    }
    cancel() {}
  }

  /** The phone's secure store. */
  const secureValues = {
    'qvn.session': session && JSON.stringify(session),
    'qvn.drafts.key.v1': '0'.repeat(64),
  }
  const manifest = JSON.stringify({ name: 'Quorvane', slug: 'quorvane', scheme: 'quorvane' })
  /** Members of native modules whose results the app needs in order to render its pages. */
  const implementations = {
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
      getValueWithKeyAsync: async (key) => secureValues[key] ?? null,
      setValueWithKeyAsync: async () => {},
      deleteValueWithKeyAsync: async () => {},
    },
    ExpoSQLite: {
      defaultDatabaseDirectory: '/data',
      ensureDatabasePathExistsAsync: async () => {},
      NativeDatabase: Database,
      NativeStatement: Statement,
    },
    FileSystem: { documentDirectory: 'file:///files/', cacheDirectory: 'file:///cache/' },
    QuorvaneSharedItems: { list: () => [] },
  }
  const kotlinSources = readKotlinSources()

  /**
   * A native module with the members that `Class`, `AsyncFunction` and `Function` define in its Kotlin source. Members
   * that aren't in `members` yet are added on first use.
   */
  function makeNativeModule(moduleName, base = new Emitter(), members = {}) {
    const source = kotlinSources[moduleName]
    const defines = (kind, name) => new RegExp(`\\b${kind}(<.*>)?\\(("${name}"|${name}::)`).test(source)
    return new Proxy(base, {
      get(_, name) {
        // Constants of other platforms, and names that JavaScript and Expo look up on every object.
        if (name in base || typeof name === 'symbol' || /^([A-Z_]+|__.*|then|toJSON)$/.test(name))
          return base[name]
        if (!source.includes(`"${name}"`) && !source.includes(`${name}::`))
          return void onProblem(`Android has no ${name} in ${moduleName}`)
        if (!(name in members)) {
          if (defines('AsyncFunction', name)) members[name] = never
          else if (defines('Function', name)) members[name] = () => {}
          else if (defines('Class', name))
            members[name] = function SharedObject(uri) {
              const instance = Object.assign(Reflect.construct(Emitter, [], new.target), { uri })
              return makeNativeModule(moduleName, instance)
            }
        }
        return members[name]
      },
    })
  }
  const expoModules = { ExponentConstants: { manifest, executionEnvironment: 'bare' } }
  /** Expo's native modules, each created on first use. */
  const modules = new Proxy(expoModules, {
    get(_, name) {
      if (!expoModules[name] && kotlinSources[name])
        expoModules[name] = makeNativeModule(name, undefined, implementations[name])
      return expoModules[name]
    },
  })

  /** React Native's own native modules. Other members of them return a promise that never resolves. */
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
  function getReactModule(moduleName) {
    if (/^Expo|Cxx$/.test(moduleName) && !reactModules[moduleName]) return null
    const members = { getConstants: () => ({}), ...reactModules[moduleName] }
    return new Proxy(members, {
      get: (_, name) => reactModules[moduleName]?.[name] ?? members[name] ?? never,
    })
  }

  /** Layout events, which a phone sends after it has rendered new views. */
  const events = []
  let sendEvent
  /** React Native's renderer calls these functions to create views. Here, a view is an object with its children. */
  const uiManager = {
    createNode(_tag, viewName, _root, props, instance) {
      if (viewName === 'RNCSafeAreaProvider') events.push([instance, 'topInsetsChange', { insets, frame }])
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
      for (const event of events.splice(0)) phoneSetTimeout(() => sendEvent(...event))
    },
    registerEventHandler(handler) {
      sendEvent = handler
    },
    measure: (_, callback) => callback(0, 0, frame.width, frame.height, 0, 0),
    measureInWindow: (_, callback) => callback(0, 0, frame.width, frame.height),
    dispatchCommand() {},
    setNativeProps() {},
    sendAccessibilityEvent() {},
    unstable_getCurrentEventPriority: () => 32,
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 2 ** 28,
  }
  /** What the animation packages, Worklets and Reanimated, call natively. */
  const animationFunctions = {
    getStaticFeatureFlag: (name) => name === 'USE_SYNCHRONIZABLE_FOR_MUTABLES',
    synchronizableGetBlocking: () => false,
  }
  const animationModule = new Proxy(animationFunctions, {
    get: (_, name) => animationFunctions[name] ?? (() => ({})),
  })

  /** Functions of the app that the phone can call. */
  const callableModules = {}
  /** The global object of the app's script. */
  const phone = {
    performance,
    TextEncoder,
    TextDecoder,
    queueMicrotask,
    console: { log() {}, info() {}, debug() {}, warn() {}, error() {} },
    setTimeout: phoneSetTimeout,
    setInterval: makeTimer(setInterval),
    setImmediate: (callback, ...args) => phoneSetTimeout(callback, 0, ...args),
    clearTimeout: stopTimer,
    clearInterval: stopTimer,
    clearImmediate: stopTimer,
    requestAnimationFrame: (draw) => phoneSetTimeout(() => draw(performance.now()), 16),
    cancelAnimationFrame: stopTimer,
    RN$Bridgeless: true,
    RN$registerCallableModule: (name, getModule) => {
      callableModules[name] = getModule
    },
    nativeModuleProxy: {},
    __turboModuleProxy: getReactModule,
    nativeFabricUIManager: uiManager,
    __workletsModuleProxy: animationModule,
    __reanimatedModuleProxy: animationModule,
    expo: {
      EventEmitter: Emitter,
      modules,
      NativeModule: class extends Emitter {},
      SharedObject: class extends Emitter {},
      SharedRef: class extends Emitter {},
      getViewConfig(moduleName) {
        if (!/\bView\(/.test(kotlinSources[moduleName])) onProblem(`Android has no view in ${moduleName}`)
        return { validAttributes: {}, directEventTypes: {} }
      },
    },
  }
  phone.global = phone.window = phone.self = phone
  // The bundle sets `__d`, the function that defines a module. The wrapper lets `watch` see each module.
  let defineModule
  Object.defineProperty(phone, '__d', {
    get: () => defineModule,
    set(original) {
      defineModule = (factory, ...rest) => original(watch(factory), ...rest)
    },
  })
  vm.createContext(phone)
  return {
    globals: phone,
    start(script) {
      script.runInContext(phone)
      callableModules.AppRegistry().runApplication('main', { rootTag: 1, initialProps: {}, fabric: true })
    },
    isBusy: () => pendingWork.size > 0,
    switchOff() {
      isOff = true
    },
  }
}

/** All text in a view and its children. */
const wordsOf = (node) => node.props?.text ?? node.children.map(wordsOf).filter(Boolean).join(' · ')

module.exports = { makePhone, wordsOf }
