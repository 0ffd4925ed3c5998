import {
  type InventoryValues,
  inventoryContactSchema,
  inventoryInputSchema,
  inventoryPublishSchema,
  inventoryUnitBatchRows,
  inventoryUnitBatchSchema,
  inventoryUnitConfigurationFields,
  publicationDecision,
  type SourceType,
  surveyPhoneInputSchema,
  surveyPhotoInputSchema,
  surveyUnitsInputSchema,
} from '@/domain'
import { type FirmUser, firmMember, ofFirm } from '../auth'
import { assertCurrent, body, numberedPage } from '../body'
import type { RouteFamily } from '../context'
import { recognised } from '../resend'
import type { StockRecord } from '../seed/inventory'
import type { World } from '../state'
import { publishListing } from './marketplace'

/** The firm stands in the record for the server only; the app reads it as `organizationId`. */
function stockReply({ firmId, ...record }: StockRecord) {
  return { ...record, organizationId: firmId, canEdit: true }
}

type NewStock = Partial<InventoryValues> & Partial<StockRecord>

export function addStock(
  world: World,
  user: { id: string; firmId: string },
  values: NewStock,
  sourceType: SourceType = 'MANUAL',
): StockRecord {
  const { clientMutationId: _, expectedRevision: __, ...fields } = values
  const now = new Date().toISOString()
  const record: StockRecord = {
    status: 'ACTIVE',
    availability: fields.directoryMonth ? 'AVAILABLE' : 'UNKNOWN',
    verificationStatus: 'VERIFIED',
    photoUrls: [],
    contacts: [],
    ...fields,
    id: crypto.randomUUID(),
    firmId: user.firmId,
    createdById: user.id,
    propertyCode: `QVN-${100_101 + world.inventory.length}`,
    revision: 1,
    sourceType,
    createdAt: now,
    updatedAt: now,
    deletedAt: null,
  }
  world.inventory.unshift(record)
  return record
}

function changeStock(record: StockRecord, changes: Partial<StockRecord>) {
  const details = changes.details && { ...record.details, ...changes.details }
  Object.assign(record, changes, details && { details })
  record.revision += 1
  record.updatedAt = new Date().toISOString()
}

const surveyed = { survey: true, status: 'DRAFT', verificationStatus: 'NEEDS_REVIEW' } as const

export const inventoryRoutes: RouteFamily = (api, { world }) => {
  const addSurvey = (user: FirmUser, values: NewStock) =>
    addStock(world, user, { ...surveyed, ...values }, 'SURVEY')

  api.post('/inventory/survey-photo', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, surveyPhotoInputSchema)
    const { sector, customFolderId, photoUrl } = input
    const add = () => addSurvey(user, { sector, customFolderId, photoUrls: [photoUrl] })
    return c.json({ id: recognised(c, world, input, add).id })
  })

  api.post('/inventory/survey-phone', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, surveyPhoneInputSchema)
    const { sector, customFolderId, directionsUrl } = input
    const contacts =
      'contacts' in input
        ? input.contacts
        : [inventoryContactSchema.parse({ phone: input.phone, role: 'OWNER' })]
    const add = () => addSurvey(user, { sector, customFolderId, directionsUrl, contacts })
    return c.json({ id: recognised(c, world, input, add).id })
  })

  api.post('/inventory/survey-units', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, surveyUnitsInputSchema)
    const { clientMutationId: _, units, ...house } = input
    const add = () =>
      units.map(({ configuration, ...unit }) =>
        addSurvey(user, { ...house, ...inventoryUnitConfigurationFields(configuration), ...unit }),
      )
    return c.json({ items: recognised(c, world, input, add).map(({ id }) => ({ id })) })
  })

  api.post('/inventory/units', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, inventoryUnitBatchSchema)
    const rows = () => inventoryUnitBatchRows(input.property, input.units) as NewStock[]
    const records = recognised(c, world, input, () => rows().map((row) => addStock(world, user, row)))
    return c.json({ items: records.map(({ id }) => ({ id })) })
  })

  api.get('/inventory', (c) => {
    const user = firmMember(c, 'inventory', 'view')
    const search = (c.req.query('search') ?? '').trim().toLowerCase()
    const size = Math.min(Math.max(Number(c.req.query('pageSize')) || 30, 1), 100)
    const found = world.inventory.filter(
      ({ firmId, deletedAt, houseNo, sector, propertyCode }) =>
        firmId === user.firmId &&
        !deletedAt &&
        [houseNo, sector, propertyCode].some((text) => (text ?? '').toLowerCase().includes(search)),
    )
    return c.json({ ...numberedPage(c, found.map(stockReply), size), total: found.length })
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

  api.post('/inventory/:id/publish', async (c) => {
    const user = firmMember(c, 'inventory', 'publish')
    const input = await body(c, inventoryPublishSchema)
    const record = ofFirm(world.inventory, c.req.param('id'), user, 'Property')
    const publish = () => {
      assertCurrent(input.expectedRevision, record.revision)
      const id = record.publishedListingId ?? crypto.randomUUID()
      const { status, reviewRequiredRole } = publicationDecision(user.role, 'VERIFIED')
      changeStock(record, {
        availability: 'AVAILABLE',
        publishedListingId: id,
        publishedListing: {
          id,
          title: input.title,
          status,
          reviewRequiredRole,
          updatedAt: new Date().toISOString(),
        },
      })
      const { propertyCode = null } = record
      publishListing(world, user, { id, status, propertyCode }, input)
      return id
    }
    return c.json({ id: recognised(c, world, input, publish) })
  })
}
