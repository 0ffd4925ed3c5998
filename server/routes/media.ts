import { createHash } from 'node:crypto'
import type { RouteFamily } from '../context'
import { mediaUrl, storedFile, takeUpload } from '../media'

/** Files: taken at signed addresses, and shown. */
export const mediaRoutes: RouteFamily = (api, { world }) => {
  api.put('/media/uploads/:id', async (c) => {
    const bytes = new Uint8Array(await c.req.arrayBuffer())
    takeUpload(world, c.req.param('id'), bytes)
    return c.body(null, 200, { ETag: `"${createHash('md5').update(bytes).digest('hex')}"` })
  })
  api.post('/media/uploads/:id', async (c) => {
    const form = await c.req.parseBody().catch(() => ({}) as Record<string, string | File>)
    if (!(form.file instanceof File) || form.signature !== c.req.param('id'))
      return c.json({ error: { message: 'The upload form is not complete' } }, 400)
    const file = takeUpload(world, c.req.param('id'), new Uint8Array(await form.file.arrayBuffer()))
    return c.json({ secure_url: mediaUrl(c, file), public_id: file })
  })

  api.get('/media/f/:file{.+}', async (c) => {
    const { bytes, contentType } = await storedFile(c, world, c.req.param('file'))
    // One page of a document, for a reader inside the app.
    const page = Number(c.req.query('page'))
    if (c.req.query('render') === 'page')
      return c.json({ contentType, data: Buffer.from(bytes).toString('base64'), pages: 1, page })
    return c.body(bytes, 200, {
      'Content-Type': contentType,
      'Cache-Control': 'public, max-age=86400',
      // An uploaded page or drawing is shown as it is, never run.
      'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
      'X-Content-Type-Options': 'nosniff',
    })
  })
}
