import { type MessageDirection, type MessageStatus, type Own, path } from '@/domain'

/** The records of the messaging pages, as the server returns them. */

/** One thread with one contact on one channel. */
export interface Conversation {
  id: string
  channel: 'WHATSAPP' | 'CHAT' | 'SMS' | 'EMAIL'
  contactName?: Own | null
  title?: Own | null
  contactPhone?: string | null
  lastPreview?: Own | null
  lastMessageAt?: string | null
  /** Messages from the contact that nobody has read. */
  unreadCount?: number
  leadId?: string | null
  lead?: { phone: string } | null
  blockedAt?: string | null
  /** When the contact last wrote. */
  lastInboundAt?: string | null
}

/** Where it is read and answered. */
export const conversationPath = ({ id, channel }: Pick<Conversation, 'id' | 'channel'>) =>
  channel === 'CHAT' ? path`/chat/${id}` : path`/wa/${id}`

export interface InboxMessage {
  id: string
  /** From the contact, or from the firm. */
  direction: MessageDirection
  status: MessageStatus
  body?: Own | null
  /** What it is, where there is no text. */
  type: string
  templateName?: Own | null
  mediaUrl?: string | null
  createdAt: string
  /** Why it was not delivered. */
  error?: string | null
  meta?: { subject?: string | null } | null
}

/** One page of a thread; the first has the newest messages. */
export interface ConversationThreadPage {
  conversation: Conversation
  /** The oldest first. */
  items: InboxMessage[]
  nextCursor?: string | null
  /** The firm's WhatsApp number is linked; absent: yes. */
  connected?: boolean
  /** WhatsApp lets the firm answer freely; absent: no. */
  windowOpen?: boolean
  /** The firm sends only what costs nothing; absent: no. */
  freeOnly?: boolean
}

export interface ChatMessage {
  id: string
  body: Own
  createdAt: string
  senderUserId?: string | null
  /** OUTBOUND: the firm wrote it. */
  direction: MessageDirection
}

/** What a customer and a firm write each other inside the app. */
export interface ChatThread {
  /** The oldest first. */
  items: ChatMessage[]
  conversation?: {
    /** The customer. */
    contactName?: Own | null
    /** The firm. */
    organization?: { name: Own } | null
    /** When the platform's team closed the chat. */
    blockedAt?: string | null
  } | null
}

/** A message that the provider approved for the firm's number. */
export interface WhatsAppTemplate {
  id: string
  name: Own
  language: string
  /** With numbered variables: {{1}}, {{2}} … */
  body: Own
  /** Absent counts as APPROVED. */
  status?: string | null
  category?: string | null
  components?: { type: string; format?: string | null }[] | null
}

export interface BroadcastContact {
  id: string
  name: Own
  phone: string
  /** When the contact agreed to receive messages. */
  consentAt?: string | null
  optedOutAt?: string | null
}

export interface BroadcastGroup {
  id: string
  name: Own
  contactIds: string[]
}

export interface BroadcastSummary {
  id: string
  name: Own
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
