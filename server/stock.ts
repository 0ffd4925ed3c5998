import type { InventoryValues, SourceType } from '@/domain'
import { change, newId, now } from './records'
import type { StockRecord } from './seed/inventory'
import type { World } from './state'

/** The firm stands in the record for the server only; the app reads it as `organizationId`. */
export function stockReply({ firmId, ...record }: StockRecord) {
  return { ...record, organizationId: firmId, canEdit: true }
}

export type NewStock = Partial<InventoryValues> & Partial<StockRecord>

export function addStock(
  world: World,
  user: { id: string; firmId: string },
  values: NewStock,
  sourceType: SourceType = 'MANUAL',
): StockRecord {
  const { clientMutationId: _, expectedRevision: __, ...fields } = values
  const createdAt = now()
  const record: StockRecord = {
    status: 'ACTIVE',
    availability: fields.directoryMonth ? 'AVAILABLE' : 'UNKNOWN',
    verificationStatus: 'VERIFIED',
    photoUrls: [],
    contacts: [],
    ...fields,
    id: newId(),
    firmId: user.firmId,
    createdById: user.id,
    propertyCode: `QVN-${100_101 + world.inventory.length}`,
    revision: 1,
    sourceType,
    createdAt,
    updatedAt: createdAt,
    deletedAt: null,
  }
  world.inventory.unshift(record)
  return record
}

/** Writes changes into a record, beside the details it has. */
export const changeStock = (record: StockRecord, changes: Partial<StockRecord>) =>
  change(
    record,
    changes.details ? { ...changes, details: { ...record.details, ...changes.details } } : changes,
  )
