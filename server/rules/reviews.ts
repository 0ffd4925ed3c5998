import type { z } from 'zod'
import { prepareEntity, type RequirementValues } from '@/capture/prepareEntity'
import { type capturedEntitySchema, sourceTypeSchema } from '@/domain'
import type { FirmUser } from '../auth'
import type { ImportBatch, ImportEntry } from '../seed/imports'
import type { World } from '../state'
import { addInventoryRecord } from './inventory'
import { addRequirement, requireLead } from './leads'

/*
 * The review of imports, that is, of texts, chats and scanned registers from which properties and requirements are
 * extracted.
 */

/** An import's entry, with its extracted records as the user has corrected them. */
type Review = {
  batch: ImportBatch
  entry: ImportEntry
  entities: z.output<typeof capturedEntitySchema>[]
  destination: 'INVENTORY' | 'SURVEY' | 'REQUIREMENT'
}

/**
 * Creates records from the reviewed entities, and returns the ids of those in the inventory. `destination` applies to
 * properties: as a requirement, a property is an offer that isn't in the firm's inventory.
 */
export function approveImportEntry(
  world: World,
  user: FirmUser,
  { batch, entry, entities, destination }: Review,
) {
  // Throws before anything is stored if a lead is missing.
  for (const { requirement } of entities)
    if (requirement?.leadId) requireLead(world, user, requirement.leadId)
  const sourceType = sourceTypeSchema.safeParse(batch.sourceType).data ?? 'TEXT'
  const addAsRequirement = (values: RequirementValues) =>
    addRequirement(world, user, prepareEntity(values, true))
  return entities.flatMap(({ kind, inventory = {}, requirement }) => {
    if (kind === 'REQUIREMENT' && requirement) addAsRequirement(requirement)
    if (kind !== 'INVENTORY') return []
    if (destination === 'REQUIREMENT') {
      addAsRequirement({ intent: 'OFFER', offerDetails: inventory })
      return []
    }
    const isSurvey = destination === 'SURVEY'
    const facts = {
      ...prepareEntity(inventory),
      pageNo: entry.pageNo,
      customFolderId: inventory.customFolderId ?? batch.register?.folderId,
      sourceEntry: {
        id: entry.id,
        rawText: entry.rawText,
        batch: { id: batch.id, sourceType },
      },
      status: isSurvey ? ('DRAFT' as const) : ('ACTIVE' as const),
    }
    return addInventoryRecord(world, user, facts, isSurvey ? 'SURVEY' : sourceType).id
  })
}
