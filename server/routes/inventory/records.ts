import { inventoryInputSchema, inventoryUnitBatchRows, inventoryUnitBatchSchema } from '@/domain'
import { firmMember } from '../../auth'
import { body } from '../../body'
import type { RouteFamily } from '../../context'
import { fits, numberedPage } from '../../lists'
import { assertCurrent, inFirm, ofFirm, recognised } from '../../records'
import { addStock, changeStock, type NewStock, stockReply } from '../../stock'

/** The firm's stock. */
export const inventoryRecordRoutes: RouteFamily = (api, { world }) => {
  api.post('/inventory/units', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, inventoryUnitBatchSchema)
    const rows = () => inventoryUnitBatchRows(input.property, input.units) as NewStock[]
    const records = recognised(c, world, input, () => rows().map((row) => addStock(world, user, row)))
    return c.json({ items: records.map(({ id }) => ({ id })) })
  })

  api.get('/inventory', (c) => {
    const user = firmMember(c, 'inventory', 'view')
    const search = c.req.query('search')
    const found = inFirm(world.inventory, user).filter(
      ({ deletedAt, houseNo, sector, propertyCode }) =>
        !deletedAt && fits(search, houseNo, sector, propertyCode),
    )
    const { items, page, totalPages, total } = numberedPage(c, found)
    return c.json({ items: items.map(stockReply), page, totalPages, total })
  })

  api.get('/inventory/:id', (c) => {
    const user = firmMember(c, 'inventory', 'view')
    return c.json(stockReply(ofFirm(world.inventory, c.req.param('id'), user, 'Property')))
  })

  api.post('/inventory', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, inventoryInputSchema)
    return c.json({ id: recognised(c, world, input, () => addStock(world, user, input)).id })
  })

  api.patch('/inventory/:id', async (c) => {
    const user = firmMember(c, 'inventory', 'edit')
    const input = await body(c, inventoryInputSchema)
    const record = ofFirm(world.inventory, c.req.param('id'), user, 'Property')
    recognised(c, world, input, () => {
      const { clientMutationId: _, organizationId: __, expectedRevision, ...changes } = input
      assertCurrent(expectedRevision, record.revision)
      changeStock(record, changes)
    })
    return c.json({ id: record.id })
  })
}
