import { appendFile, fileInfo, readBytes } from '@/device/files'
import { api, requestActivity } from './client'
import { withinTime } from './connection'
import { AccountScopeChangedError, assertAccountContext, captureAccountContext } from './store'

type SignedUpload =
  | { provider: 'cloudinary'; uploadUrl: string; fields: Record<string, string | number> }
  | { provider: 's3'; uploadUrl: string; headers?: Record<string, string>; publicUrl: string }

export interface UploadResult {
  url: string
  publicId?: string
}

const UPLOAD_FAILED = 'Upload failed'
const LONGEST_UPLOAD_MS = 600_000

/** Sends a local file straight to the storage service that the server names for it. */
export const uploadUri = (uri: string, kind: string, contentType = 'image/jpeg'): Promise<UploadResult> =>
  requestActivity.track(() =>
    withinTime(LONGEST_UPLOAD_MS, (signal) => upload(uri, kind, contentType, signal)),
  )

async function upload(
  uri: string,
  kind: string,
  contentType: string,
  signal: AbortSignal,
): Promise<UploadResult> {
  const owner = captureAccountContext()
  const checkOwner = () => {
    assertAccountContext(owner)
    if (!owner.userId) throw new AccountScopeChangedError('Sign in before uploading.')
  }

  checkOwner()
  const signed = await api<SignedUpload>('/me/uploads/sign', {
    body: { kind, contentType },
    ownerContext: owner,
  })
  checkOwner()
  const { size } = await fileInfo(uri)
  if (!size) throw new Error('Selected file is empty. Choose the file again.')

  if (signed.provider !== 'cloudinary') {
    const body = await readBytes(uri)
    checkOwner()
    const headers = signed.headers ?? { 'Content-Type': contentType }
    const response = await toStorage(signed.uploadUrl, { method: 'PUT', headers, body, signal })
    if (!response.ok) throw new Error(UPLOAD_FAILED)
    checkOwner()
    return { url: signed.publicUrl }
  }

  const form = new FormData()
  for (const [name, value] of Object.entries(signed.fields)) form.append(name, String(value))
  const extension = contentType.split('/')[1]?.replace(/[^a-z0-9]/gi, '') || 'bin'
  await appendFile(form, 'file', uri, `upload.${extension}`, contentType)
  checkOwner()
  const response = await toStorage(signed.uploadUrl, { method: 'POST', body: form, signal })
  const reply = await response.json().catch(() => null)
  checkOwner()
  if (!response.ok || !reply?.secure_url) throw new Error(reply?.error?.message || UPLOAD_FAILED)
  return { url: reply.secure_url, publicId: reply.public_id }
}

/** A lost connection is a `TypeError` on every platform; the queue tells it from a refusal by that. */
async function toStorage(url: string, init: RequestInit): Promise<Response> {
  try {
    return await fetch(url, init)
  } catch (error) {
    throw error instanceof TypeError
      ? error
      : new TypeError(error instanceof Error ? error.message : UPLOAD_FAILED)
  }
}

const OWN_MEDIA = ['/api/media/f/', '/api/media/property-photo/']
const OWN_WIDTHS = [320, 480, 800, 1200]

/** The address of a rendition of about this width, so that lists don't load full-size photos. */
export function img(url: string | null | undefined, width = 800): string | undefined {
  if (!url) return undefined
  if (/^https?:\/\/res\.cloudinary\.com\//.test(url)) {
    if (url.includes('/upload/c_')) return url
    return url.replace('/upload/', `/upload/c_limit,w_${width},q_auto,f_auto/`)
  }
  const rendition = OWN_WIDTHS.find((each) => each >= width)
  const isOwn = OWN_MEDIA.some((part) => url.includes(part)) && !url.includes('?')
  return isOwn && rendition ? `${url}?w=${rendition}` : url
}
