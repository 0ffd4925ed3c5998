import { Directory, File, FileMode, Paths } from 'expo-file-system'

/** Folders are URIs that end in "/". */
export const documentDirectory = Paths.document.uri
export const cacheDirectory = Paths.cache.uri

export async function fileInfo(uri: string): Promise<{ exists: boolean; size: number }> {
  const file = new File(uri)
  return { exists: file.exists, size: file.exists ? file.size : 0 }
}

/** The whole file, or up to `length` bytes from `offset` on without reading the rest. */
export async function readBytes(uri: string, offset = 0, length?: number): Promise<Uint8Array<ArrayBuffer>> {
  const file = new File(uri)
  if (offset === 0 && length === undefined) return file.bytes()
  const handle = file.open(FileMode.ReadOnly)
  try {
    const rest = Math.max(0, (handle.size ?? 0) - offset)
    handle.offset = offset
    return handle.readBytes(Math.min(length ?? rest, rest))
  } finally {
    handle.close()
  }
}

export const readText = (uri: string): Promise<string> => new File(uri).text()

/** Replaces what stood at `to`. */
export async function copyFile(from: string, to: string): Promise<void> {
  await new File(from).copy(new File(to), { overwrite: true })
}

export async function deleteFile(uri: string): Promise<void> {
  const file = new File(uri)
  if (file.exists) file.delete()
}

export async function makeDirectory(uri: string): Promise<void> {
  new Directory(uri).create({ intermediates: true, idempotent: true })
}

export async function writeBytes(uri: string, bytes: Uint8Array): Promise<void> {
  const file = new File(uri)
  file.create({ intermediates: true, overwrite: true })
  file.write(bytes)
}

/** MD5 of a file's content, in hexadecimal. */
export async function fileMd5(uri: string): Promise<string> {
  const digest = new File(uri).md5
  if (!digest) throw new Error('This file could not be read.')
  return digest
}

/** Adds a file to a form. The phone's `fetch` takes any part that can hand out its bytes. */
export async function appendFile(form: FormData, field: string, uri: string, name: string, type: string) {
  const part = { name, type, bytes: () => readBytes(uri) }
  form.append(field, part as unknown as Blob)
}
