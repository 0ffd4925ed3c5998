import { temporaryDirectory } from '@/device/nodeData'
import type { Session } from '@/session/store'

const sessionOf = (id: string) =>
  ({
    accessToken: 'a',
    refreshToken: 'r',
    user: { id, role: 'BROKER_AGENT', organization: null },
  }) as unknown as Session

/** The app as a new process finds it. */
async function start(user = 'asha') {
  jest.resetModules()
  const { authStore } = require('@/session/store') as typeof import('@/session/store')
  await authStore.set(sessionOf(user))
  return {
    ...(require('./leftPhoto') as typeof import('./leftPhoto')),
    ...(require('@/device/files') as typeof import('@/device/files')),
  }
}

const PLACE = 'inspection:t1:MOVE_OUT'
const JPEG = new Uint8Array([0xff, 0xd8, 0xff])

/** Android ends the app while the camera is open; what the camera has written by then stays. */
async function closedBehindCamera(written: Uint8Array) {
  const { onErrand, writeBytes, cacheDirectory } = await start()
  await new Promise<void>((resolve) => {
    void onErrand(PLACE, () => {
      resolve()
      return new Promise(() => {})
    })
  })
  const photo = `${cacheDirectory}ImagePicker/camera.jpeg`
  await writeBytes(photo, written)
  return photo
}

beforeEach(() => {
  process.env.QUORVANE_DATA_DIR = temporaryDirectory()
})

test('a photo that the app did not live to see arrives in its place, once', async () => {
  const uri = await closedBehindCamera(JPEG)
  const app = await start()
  expect(await app.claimPhoto('inspection:t2:MOVE_OUT')).toBeUndefined()
  // The page was left again before its form was open.
  expect(await app.claimPhoto(PLACE, () => false)).toBeUndefined()

  const later = await start()
  expect(await later.claimPhoto(PLACE)).toMatchObject({ uri })
  expect(await later.claimPhoto(PLACE)).toBeUndefined()
  expect(await (await start()).claimPhoto(PLACE)).toBeUndefined()
})

test('another account and a cancelled photo get nothing', async () => {
  await closedBehindCamera(JPEG)
  const other = await start('ravi')
  expect(await other.claimPhoto(PLACE)).toBeUndefined()
  expect(await (await start()).claimPhoto(PLACE)).toBeDefined()

  await closedBehindCamera(new Uint8Array())
  expect(await (await start()).claimPhoto(PLACE)).toBeUndefined()
})

test('after a camera that came back nothing is left', async () => {
  const { onErrand, writeBytes, cacheDirectory } = await start()
  await onErrand(PLACE, () => writeBytes(`${cacheDirectory}ImagePicker/camera.jpeg`, JPEG))
  expect(await (await start()).claimPhoto(PLACE)).toBeUndefined()
})
