/** What a storage service answered. */
export interface StorageReply {
  status: number
  body: string
  /** Null when it sent none; a browser hides whether it did. */
  etag?: string | null
}

/** A file with what the storage service wants to be told of it in a form. */
export interface UploadForm {
  fields: Record<string, string>
  fileName: string
  contentType: string
}

async function send(url: string, init: RequestInit): Promise<StorageReply> {
  const response = await fetch(url, init)
  const etag = response.headers.get('ETag') ?? (typeof document === 'undefined' ? null : undefined)
  return { status: response.status, body: await response.text(), etag }
}

// Where files are blobs, `fetch` takes them from the disk by itself.
export const putBlob = (file: Blob, url: string, headers: Record<string, string>, signal: AbortSignal) =>
  // Without a type of its own: a signature may not allow for one.
  send(url, { method: 'PUT', headers, body: file.slice(), signal })

export function postBlob(file: Blob, url: string, form: UploadForm, signal: AbortSignal) {
  const body = new FormData()
  for (const [name, value] of Object.entries(form.fields)) body.append(name, value)
  body.append('file', file.slice(0, file.size, form.contentType), form.fileName)
  return send(url, { method: 'POST', body, signal })
}

/** What such a function takes after the file. */
export type Rest<F> = F extends (file: Blob, ...rest: infer R) => unknown ? R : never
