/** The records of the messaging pages, as the server returns them. */

/** A message that the provider approved for the firm's number. */
export interface WhatsAppTemplate {
  id: string
  name: string
  language: string
  /** With numbered variables: {{1}}, {{2}} … */
  body: string
  /** Absent counts as APPROVED. */
  status?: string | null
  category?: string | null
  components?: { type: string; format?: string | null }[] | null
}

export interface BroadcastContact {
  id: string
  name: string
  phone: string
  /** When the contact agreed to receive messages. */
  consentAt?: string | null
  optedOutAt?: string | null
}

export interface BroadcastGroup {
  id: string
  name: string
  contactIds: string[]
}

export interface BroadcastSummary {
  id: string
  name: string
  /** How many recipients are in each state of delivery. */
  counts: Record<string, number>
}

export interface BroadcastPreview {
  /** Without it nothing can be sent. */
  id?: string | null
  selected: number
  canQueue: number
  skipped: number
  /** In rupees, before tax; null while the provider's rates are unknown. */
  estimatedCost: number | null
  allowMetaCharges: boolean
}

export interface BroadcastWorkspacePage {
  groups: BroadcastGroup[]
  templates: WhatsAppTemplate[]
  contacts: BroadcastContact[]
  broadcasts: BroadcastSummary[]
  /** The firm's WhatsApp Business number is linked. */
  connected: boolean
  /** Where the next page of contacts begins. */
  next?: string | null
}
