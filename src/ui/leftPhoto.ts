import { useEffect, useEffectEvent } from 'react'
import { cacheDirectory, filesSince } from '@/device/files'
import { readSetting, saveSetting } from '@/session/database'
import { accountScope } from '@/session/store'
import type { PickedAsset } from './mediaPicker'

/** What the camera was opened for. */
interface Errand {
  account: string
  place: string
  at: number
}

/** A photo whose errand was cut short: Android closes the app behind the camera when it needs the memory. */
interface LeftPhoto extends Errand {
  uri: string
}

const KEY = 'camera'
/** Where the picker lets the camera write. */
const FOLDER = `${cacheDirectory}ImagePicker`
/** File systems keep time less exactly than the clock, some to the second. */
const FILE_LAG_MS = 1000

const keepErrand = (errand?: Errand) => saveSetting(KEY, errand ? JSON.stringify(errand) : '')

async function find(): Promise<LeftPhoto | undefined> {
  const text = await readSetting(KEY)
  if (!text) return
  const errand = JSON.parse(text) as Errand
  // The camera's own file comes first; a smaller copy may have been made of it.
  const [uri] = await filesSince(FOLDER, errand.at - FILE_LAG_MS)
  if (uri) return { ...errand, uri }
  await keepErrand()
}

let search: Promise<LeftPhoto | undefined> | undefined
/** Looked for once in each run of the app, before it opens the camera itself. */
const leftPhoto = () => {
  search ??= find().catch(() => undefined)
  return search
}

/** Runs the camera on an errand that the phone remembers until it is back. */
export async function onErrand<T>(place: string, run: () => Promise<T>): Promise<T> {
  await leftPhoto()
  // Where nothing can be stored, the camera works all the same.
  await keepErrand({ account: accountScope(), place, at: Date.now() }).catch(() => {})
  try {
    return await run()
  } finally {
    await keepErrand().catch(() => {})
  }
}

/** The photo that was taken for this place, once; `isWanted` is asked last. */
export async function claimPhoto(place: string, isWanted = () => true): Promise<PickedAsset | undefined> {
  const photo = await leftPhoto()
  if (photo?.place !== place || photo.account !== accountScope() || !isWanted()) return
  search = Promise.resolve(undefined)
  keepErrand().catch(() => {})
  return { uri: photo.uri, mimeType: 'image/jpeg', width: 0, height: 0 }
}

/** Runs `open` when a photo waits for a place whose name begins so, but which isn't on the page yet. */
export function useWaitingPhoto(beginning: string, open: (place: string) => void): void {
  const onPhoto = useEffectEvent(open)
  useEffect(() => {
    void leftPhoto().then((photo) => {
      if (photo?.place.startsWith(beginning) && photo.account === accountScope()) onPhoto(photo.place)
    })
  }, [beginning])
}

/** Gives `take` the photo that was taken for this place before the phone closed the app. */
export function useLeftPhoto(place: string | undefined, take: (photo: PickedAsset) => unknown): void {
  const onPhoto = useEffectEvent(take)
  useEffect(() => {
    if (!place) return
    let isOpen = true
    void claimPhoto(place, () => isOpen).then((photo) => photo && onPhoto(photo))
    return () => {
      isOpen = false
    }
  }, [place])
}
