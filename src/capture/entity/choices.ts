import {
  areaUnitSchema,
  inventoryCategorySchema,
  inventoryFurnishingSchema,
  inventoryPurposeSchema,
  roomKindSchema,
} from '@/domain'

export const PURPOSES = inventoryPurposeSchema.options
export const CATEGORIES = inventoryCategorySchema.options
export const ROOM_KINDS = roomKindSchema.options
export const FURNISHINGS = inventoryFurnishingSchema.options
export const AREA_UNITS = areaUnitSchema.options
