import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { z } from 'zod'
import { pushTokenSchema } from '@/domain'
import { signedIn } from '../auth'
import { body, page } from '../body'
import type { RouteFamily } from '../context'
import { invalid, notFound } from '../errors'
import { mediaUrl, origin } from '../media'

const MAX_UPLOAD = 100 * 1024 * 1024
const PHOTOS = join(__dirname, '../seed/photos')

const clientErrorSchema = z.object({
  source: z.string(),
  message: z.string(),
  stack: z.string().nullish(),
  route: z.string().nullish(),
  appVersion: z.string().nullish(),
})

const signSchema = z.object({
  kind: z.enum(['avatar', 'logo', 'listing', 'cms', 'inspection', 'kyc', 'whatsappattachment']),
  contentType: z.string().regex(/^[\w.+-]+\/[\w.+-]+$/),
})

/** Configuration, error reports, notifications, push tokens and files: what every page stands on. */
export const shellRoutes: RouteFamily = (api, server) => {
  const { world } = server

  api.get('/public/config', (c) => c.json(world.config))

  api.post('/public/client-errors', async (c) => {
    const { message, route, stack } = await body(c, clientErrorSchema)
    world.clientErrors.push({ message, route, at: new Date().toISOString() })
    server.print(
      `The app reports an error${route ? ` on ${route}` : ''}: ${message}${stack ? `\n${stack}` : ''}`,
    )
    return c.json({ ok: true })
  })

  const notificationsOf = (userId: string) =>
    world.notifications
      .filter((each) => each.userId === userId)
      .sort((a, b) => b.createdAt.localeCompare(a.createdAt))

  api.get('/me/notifications', (c) => {
    const all = notificationsOf(signedIn(c).id)
    const unread = all.filter((each) => !each.readAt)
    const { items, nextCursor } = page(c, c.req.query('unread') === 'true' ? unread : all)
    return c.json({
      items: items.map(({ id, title, body, createdAt, readAt }) => ({ id, title, body, createdAt, readAt })),
      nextCursor,
      unreadCount: unread.length,
    })
  })
  api.post('/me/notifications/read', (c) => {
    const now = new Date().toISOString()
    for (const each of notificationsOf(signedIn(c).id)) each.readAt ??= now
    return c.json({ ok: true })
  })
  api.post('/me/notifications/:id/open', (c) => {
    const notification = notificationsOf(signedIn(c).id).find((each) => each.id === c.req.param('id'))
    if (!notification) throw notFound('Notification')
    notification.readAt ??= new Date().toISOString()
    return c.json({ link: notification.link })
  })

  api.post('/me/push-tokens', async (c) => {
    const user = signedIn(c)
    const { token, platform } = await body(c, pushTokenSchema)
    // A phone belongs to whoever signed in on it last.
    world.pushTokens = world.pushTokens.filter((each) => each.token !== token)
    world.pushTokens.push({ userId: user.id, token, platform })
    return c.json({ ok: true })
  })
  api.delete('/me/push-tokens/:token', (c) => {
    const user = signedIn(c)
    const token = c.req.param('token')
    world.pushTokens = world.pushTokens.filter((each) => each.token !== token || each.userId !== user.id)
    return c.json({ ok: true })
  })

  api.post('/me/uploads/sign', async (c) => {
    signedIn(c)
    const { contentType } = await body(c, signSchema)
    const upload = crypto.randomUUID()
    const file = `${crypto.randomUUID()}.${contentType.split('/')[1]!.replace(/[^a-z\d]/gi, '')}`
    world.uploads.set(upload, { file, contentType })
    const uploadUrl = `${origin(c)}/api/media/uploads/${upload}`
    if (world.formUploads) return c.json({ provider: 'cloudinary', uploadUrl, fields: { signature: upload } })
    return c.json({
      provider: 'storage',
      // Signed and answered as by object storage.
      uploadUrl: `${uploadUrl}?X-Amz-Signature=${upload}`,
      headers: { 'Content-Type': contentType },
      publicUrl: mediaUrl(c, file),
    })
  })

  /** A signed address takes one file, without any further sign-in. */
  const takeUpload = (id: string, bytes: Uint8Array<ArrayBuffer>) => {
    const upload = world.uploads.get(id)
    if (!upload) throw notFound('Upload')
    if (!bytes.length || bytes.length > MAX_UPLOAD) throw invalid('The file is empty or too large')
    world.uploads.delete(id)
    world.files.set(upload.file, { bytes, contentType: upload.contentType })
    return upload.file
  }
  api.put('/media/uploads/:id', async (c) => {
    const bytes = new Uint8Array(await c.req.arrayBuffer())
    takeUpload(c.req.param('id'), bytes)
    return c.body(null, 200, { ETag: `"${createHash('md5').update(bytes).digest('hex')}"` })
  })
  api.post('/media/uploads/:id', async (c) => {
    const form = await c.req.parseBody().catch(() => ({}) as Record<string, string | File>)
    if (!(form.file instanceof File) || form.signature !== c.req.param('id'))
      return c.json({ error: { message: 'The upload form is not complete' } }, 400)
    const file = takeUpload(c.req.param('id'), new Uint8Array(await form.file.arrayBuffer()))
    return c.json({ secure_url: mediaUrl(c, file), public_id: file })
  })

  api.get('/media/f/:file', async (c) => {
    const file = c.req.param('file')
    if (!/^[\w-]+\.\w+$/.test(file)) throw notFound('File')
    const stored = world.files.get(file)
    const bytes = stored?.bytes ?? (await readFile(join(PHOTOS, file)).catch(() => undefined))
    if (!bytes) throw notFound('File')
    return c.body(new Uint8Array(bytes), 200, {
      'Content-Type': stored?.contentType ?? 'image/jpeg',
      'Cache-Control': 'public, max-age=86400',
      // An uploaded page or drawing is shown as it is, never run.
      'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
      'X-Content-Type-Options': 'nosniff',
    })
  })
}
