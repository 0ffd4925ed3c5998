import { pickFiles } from '@/device/pickFiles'
import {
  type PickedAsset,
  pickFromLibrary,
  requestCameraPermissionsAsync,
  scanPages,
  takeWithCamera,
} from '@/ui'

/** A file as it is handed to the store. */
export type Source = { uri: string; type: string; name: string }

const JPEG = 'image/jpeg'

/** `place` names what the photo is for. */
export async function photograph(place: string): Promise<Source[]> {
  const { granted } = await requestCameraPermissionsAsync()
  if (!granted)
    throw new Error('Camera permission is required to scan. Gallery and file import remain available.')
  return photosTaken((await takeWithCamera({ quality: 1 }, place)).assets ?? [])
}

export function photosTaken(photos: readonly PickedAsset[]): Source[] {
  const time = Date.now()
  return photos.map(({ uri, mimeType }, index) => ({
    uri,
    type: mimeType || JPEG,
    name: `camera-${time}-${index + 1}.jpg`,
  }))
}

/** With the phone's own scanner, which straightens pages; where there is none, with the camera. */
export async function scan(place: string): Promise<Source[]> {
  let pages: string[]
  try {
    pages = await scanPages({ maxPages: 20, quality: 90 }, place)
  } catch {
    return photograph(place)
  }
  const time = Date.now()
  return pages.map((uri, index) => ({ uri, type: JPEG, name: `scan-${time}-${index + 1}.jpg` }))
}

export async function chooseImages(): Promise<Source[]> {
  const { assets } = await pickFromLibrary({
    mediaTypes: ['images'],
    allowsMultipleSelection: true,
    selectionLimit: 0,
    quality: 1,
  })
  return (assets ?? []).map(({ uri, mimeType, fileName }, index) => ({
    uri,
    type: mimeType || JPEG,
    name: fileName || `image-${index + 1}.jpg`,
  }))
}

const EXPORT_TYPES = [
  'image/png',
  'image/jpeg',
  'image/webp',
  'text/plain',
  'application/zip',
  'application/x-zip-compressed',
  'application/octet-stream',
]

/** A chat that was exported, as text or with its pictures in a ZIP file. */
export async function chooseExports(): Promise<Source[]> {
  const files = await pickFiles(EXPORT_TYPES, true)
  return files.map(({ uri, name, mimeType }) => ({
    uri,
    name,
    type: mimeType || (/\.zip$/i.test(name) ? 'application/zip' : 'text/plain'),
  }))
}
