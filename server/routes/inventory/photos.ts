import { randomBytes } from 'node:crypto'
import { z } from 'zod'
import { firmMember } from '../../auth'
import { body } from '../../body'
import type { RouteFamily } from '../../context'
import { ofFirm } from '../../records'
import { changeStock, editableRecord, stockReply } from '../../stock'

/** Photos of a property and galleries made of them. */
export const inventoryPhotoRoutes: RouteFamily = (api, { world }) => {
  api.patch('/inventory/:id/photos', async (c) => {
    const user = firmMember(c, 'inventory', 'edit')
    const { url } = await body(c, z.object({ url: z.url() }))
    const record = editableRecord(world, c.req.param('id'), user)
    changeStock(world, record, { photoUrls: [...new Set([...(record.photoUrls ?? []), url])] })
    return c.json(stockReply(c, world, record, user))
  })

  /** The link stays the same, so that one sent last week still shows the photos of today. */
  api.post('/inventory/:id/photo-gallery', (c) => {
    const { id, firmId } = ofFirm(
      world.inventory,
      c.req.param('id'),
      firmMember(c, 'inventory', 'view'),
      'Property',
    )
    let gallery = world.photoGalleries.find(({ inventoryId }) => inventoryId === id)
    if (!gallery) {
      gallery = { token: randomBytes(24).toString('hex'), firmId, inventoryId: id }
      world.photoGalleries.push(gallery)
    }
    return c.json({ url: `${world.config.app.siteUrl}/photos/${gallery.token}` })
  })
}
