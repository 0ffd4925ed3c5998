// What the made-up phone of firstScreen.js needs to start signed in: a way to the server, what is stored of the
// account, and a local database in which nothing lies yet.
const http = require('node:http')

class EmptyStatement {
  runAsync = async () => ({ lastInsertRowId: 0, changes: 0, firstRowValues: [] })
  stepAsync = async () => null
  getColumnNamesAsync = async () => []
  finalizeAsync = async () => {}
}

class EmptyDatabase {
  initAsync = async () => {}
  execAsync = async () => {}
  prepareAsync = async () => {}
}

/** `server` is the address that stands in for the one that the build calls. */
module.exports = ({ server, session }, Emitter) => {
  const subscription = new Emitter().addListener()
  class NativeResponse extends Emitter {
    get status() {
      return this.received.statusCode
    }
    get _rawHeaders() {
      return Object.entries(this.received.headers).map(([name, value]) => [name, String(value)])
    }
    async text() {
      return this.receivedText
    }
  }

  class NativeRequest {
    constructor(response) {
      this.response = response
    }
    start(url, { method, headers }, body) {
      return new Promise((done, fail) => {
        const call = http.request(new URL(new URL(url).pathname + new URL(url).search, server), {
          method,
          headers: Object.fromEntries(headers),
        })
        call.on('error', fail)
        call.on('response', async (answer) => {
          this.response.received = answer
          this.response.receivedText = (await answer.setEncoding('utf8').toArray()).join('')
          done()
        })
        call.end(body ?? undefined)
      })
    }
    cancel() {}
  }

  const safe = { 'qvn.session': JSON.stringify(session), 'qvn.drafts.key.v1': '0'.repeat(64) }
  return {
    ExpoFetchModule: { NativeRequest, NativeResponse },
    ExpoSecureStore: {
      getValueWithKeyAsync: async (key) => safe[key] ?? null,
      setValueWithKeyAsync: async () => {},
    },
    // Nothing was shared with the app, and it was opened by its icon.
    QuorvaneSharedItems: { list: () => [] },
    ExpoNotificationsEmitter: { getLastNotificationResponse: () => null, addListener: () => subscription },
    ExpoNotificationPermissionsModule: { getPermissionsAsync: async () => ({ granted: false }) },
    ExpoNotificationScheduler: { getAllScheduledNotificationsAsync: async () => [] },
    ExpoSQLite: {
      defaultDatabaseDirectory: '/data',
      ensureDatabasePathExistsAsync: async () => {},
      NativeDatabase: EmptyDatabase,
      NativeStatement: EmptyStatement,
    },
  }
}
