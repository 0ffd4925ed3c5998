import type { CapturedEntity, Own } from '@/domain'

/** A file that came with a message. */
export interface Attachment {
  index: number
  name: Own
  contentType: string
  /** False: it was named in the chat, but not part of the export. */
  available: boolean
  warning?: string | null
  /** What was read in it. */
  text?: Own | null
}

/** One message of a chat or one row of a register, with the records that were found in it. */
export interface ImportEntry {
  id: string
  pageNo?: number | null
  rowNo?: number | null
  /** "NEEDS_REVIEW" is the only one that can be changed, "PREVIEW" shows what was found. */
  reviewState: string
  rawText: Own
  updatedAt: string
  extracted?: CapturedEntity[] | null
  /** The records of the stock that were made of it. */
  inventories?: { id: string }[] | null
  ocr?: { attachments?: Attachment[] | null; attachmentWarnings?: string[] | null } | null
}

/** One page of a source that the server reads or has read. */
export interface ImportBatch {
  /** "PENDING" and "PROCESSING" while it is being read. */
  status: string
  sourceType: string
  total: number
  pending: number
  totalPages: number
  canPreview?: boolean
  previewOfImportId?: string | null
  lastError?: string | null
  createdAt?: string
  metadata?: {
    requestedTarget?: string | null
    directoryMonth?: string | null
    pages?: { pageNo: number }[] | null
    register?: { sector?: string | null; pageNo?: number | null } | null
  } | null
  entries: ImportEntry[]
}
