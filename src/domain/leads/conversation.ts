import { phoneForWhatsApp } from '../base/phone'

export interface ComposerState {
  canSend: boolean
  blocked: boolean
  phone?: string | null
  leadPhone?: string | null
  /** The firm's connection to its WhatsApp provider is up. */
  connected: boolean
  /** The contact wrote lately enough for a free-form answer. */
  windowOpen: boolean
  preferDraft: boolean
}

/** "send" goes through the firm's provider, "draft" is sent by the user from WhatsApp itself. */
export function whatsappComposerMode(state: ComposerState): 'read-only' | 'unavailable' | 'send' | 'draft' {
  if (!state.canSend || state.blocked) return 'read-only'
  const digits = phoneForWhatsApp(state.phone)
  const sameContact = !state.leadPhone || phoneForWhatsApp(state.leadPhone) === digits
  if (!/^[1-9][0-9]{9,14}$/.test(digits) || !sameContact) return 'unavailable'
  return state.connected && state.windowOpen && !state.preferDraft ? 'send' : 'draft'
}

export const videoRoomUrl = (id: string): string =>
  `https://meet.jit.si/Quorvane-${id.replace(/[^A-Za-z0-9]/g, '').slice(0, 24)}`

/** Fills {{name}} and {{lead.name}}. Own keys only: what every object inherits is no data. */
export const renderTemplate = (template: string, data: object): string =>
  template.replace(/\{\{\s*([\w.]+)\s*\}\}/g, (_, path: string) => {
    const value = path
      .split('.')
      .reduce<unknown>(
        (holder, key) =>
          typeof holder === 'object' && holder !== null && Object.hasOwn(holder, key)
            ? (holder as Record<string, unknown>)[key]
            : undefined,
        data,
      )
    return typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '')
  })

/** How fast a firm usually answers, when that is worth showing. */
export function responseBadge(minutes?: number | null): string | null {
  if (minutes == null || minutes > 60) return null
  return minutes <= 15 ? '15 मिनट में जवाब' : '1 घंटे में जवाब'
}
