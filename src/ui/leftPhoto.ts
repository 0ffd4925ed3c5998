import { useEffect, useEffectEvent } from 'react'
import { cacheDirectory, filesSince } from '@/device/files'
import { readSetting, saveSetting } from '@/session/database'
import { accountScope } from '@/session/store'
import type { PickedAsset } from './mediaPicker'

/** What the camera or scanner was opened for. */
interface Errand {
  account: string
  place: string
  at: number
}

/** Photos whose errand was cut short: Android closes the app behind the camera when it needs the memory. */
interface LeftPhotos extends Errand {
  uris: string[]
}

const KEY = 'camera'
/** Where the picker lets the camera write. */
const PHOTOS = `${cacheDirectory}ImagePicker`
/** Where the phone's scanner leaves its pages, each named after its moment. */
const PAGES = `${cacheDirectory}mlkit_docscan_ui_client`
/** File systems keep time less exactly than the clock, some to the second. */
const FILE_LAG_MS = 1000

const keepErrand = (errand?: Errand) => saveSetting(KEY, errand ? JSON.stringify(errand) : '')

async function find(): Promise<LeftPhotos | undefined> {
  const text = await readSetting(KEY)
  if (!text) return
  const errand = JSON.parse(text) as Errand
  const since = errand.at - FILE_LAG_MS
  // The camera's own file comes first; a smaller copy may have been made of it.
  const [photo] = await filesSince(PHOTOS, since)
  const uris = photo ? [photo] : (await filesSince(PAGES, since)).sort()
  if (uris.length) return { ...errand, uris }
  await keepErrand()
}

let search: Promise<LeftPhotos | undefined> | undefined
/** Looked for once in each run of the app, before it opens the camera itself. */
const leftPhotos = () => {
  search ??= find().catch(() => undefined)
  return search
}

/** Runs the camera or scanner on an errand that the phone remembers until it is back. */
export async function onErrand<T>(place: string, run: () => Promise<T>): Promise<T> {
  await leftPhotos()
  // Where nothing can be stored, they work all the same.
  await keepErrand({ account: accountScope(), place, at: Date.now() }).catch(() => {})
  try {
    return await run()
  } finally {
    await keepErrand().catch(() => {})
  }
}

/** The photos or pages that were taken for this place, once; `isWanted` is asked last. */
export async function claimPhotos(place: string, isWanted = () => true): Promise<PickedAsset[] | undefined> {
  const left = await leftPhotos()
  if (left?.place !== place || left.account !== accountScope() || !isWanted()) return
  search = Promise.resolve(undefined)
  keepErrand().catch(() => {})
  return left.uris.map((uri) => ({ uri, mimeType: 'image/jpeg', width: 0, height: 0 }))
}

/** Runs `open` when a photo waits for a place whose name begins so, but which isn't on the page yet. */
export function useWaitingPhoto(beginning: string, open: (place: string) => void): void {
  const onPhotos = useEffectEvent(open)
  useEffect(() => {
    void leftPhotos().then((left) => {
      if (left?.place.startsWith(beginning) && left.account === accountScope()) onPhotos(left.place)
    })
  }, [beginning])
}

/** Gives `take` what was photographed or scanned for this place before the phone closed the app. */
export function useLeftPhotos(place: string | undefined, take: (photos: PickedAsset[]) => unknown): void {
  const onPhotos = useEffectEvent(take)
  useEffect(() => {
    if (!place) return
    let isOpen = true
    void claimPhotos(place, () => isOpen).then((photos) => photos && onPhotos(photos))
    return () => {
      isOpen = false
    }
  }, [place])
}
