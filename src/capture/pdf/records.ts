import type { Own, PdfInventoryFields } from '@/domain'

type Written = Omit<PdfInventoryFields, 'availability' | 'contacts'>

/** One property, as it was read from a row of an uploaded register. */
export interface PdfInventoryRecord extends Written {
  id: string
  availability?: 'AVAILABLE' | 'RENTED' | 'UNKNOWN' | null
  /** Like the owner's name, the notes and the raw text for those only who may see the full details. */
  contacts?: string[] | null
  review: 'SAVED' | 'NEEDS_REVIEW' | 'DUPLICATE'
  pageNo: number
  rowNo: number
  rawText?: Own | null
  updatedAt: string
}

/** One uploaded register and how far it has been read. */
export interface PdfImportBatch {
  id: string
  fileName?: Own | null
  status: string
  metadata?: { reviewPages?: number[] } | null
  lastError?: string | null
}

export interface PdfInventoryPage {
  items: PdfInventoryRecord[]
  total: number
  batches: PdfImportBatch[]
}

export interface PdfBulkPreview {
  /** Handed back to apply exactly this. */
  token: string
  selected: number
  eligible: number
  skipped: number
}

export interface PdfBulkJob {
  id: string
  status: string
  processed: number
  total: number
  updated: number
  skipped: number
}
