import type { IconName } from '@/ui'
import type { Conversation } from '../records'

export type Channel = Conversation['channel']

type ChannelTexts = { label: string; icon: IconName; search: string; empty: string; hint: string }

/** In the order of the selector. */
export const CHANNELS: Record<Channel, ChannelTexts> = {
  WHATSAPP: {
    label: 'WhatsApp',
    icon: 'whatsapp',
    search: 'Search WhatsApp conversations...',
    empty: 'No WhatsApp conversations',
    hint: 'Incoming WhatsApp chats and client enquiries will appear here automatically.',
  },
  CHAT: {
    label: 'Website Chat',
    icon: 'globe',
    search: 'Search Website conversations...',
    empty: 'No Website conversations',
    hint: 'Visitors chatting on your public property portal will show up here.',
  },
  SMS: {
    label: 'SMS',
    icon: 'message-square',
    search: 'Search SMS conversations...',
    empty: 'No SMS conversations',
    hint: 'Lead के SMS action से बातचीत खोलें। केवल configured business SIM का trail यहाँ दिखेगा।',
  },
  EMAIL: {
    label: 'Gmail',
    icon: 'mail',
    search: 'Search Gmail conversations...',
    empty: 'No Gmail conversations',
    hint: 'Lead के Email action से बातचीत खोलें और Gmail sync करें।',
  },
}

export const CHANNEL_OPTIONS = Object.entries(CHANNELS).map(([value, { label }]) => ({
  value: value as Channel,
  label,
}))
