import type { IconName } from '@/ui'
import type { Conversation } from '../records'

export type Channel = Conversation['channel']

type ChannelTexts = {
  label: string
  icon: IconName
  searchPlaceholder: string
  emptyTitle: string
  emptyText: string
}

/** The inbox's channels and their texts, in the order of the selector. */
export const CHANNELS: Record<Channel, ChannelTexts> = {
  WHATSAPP: {
    label: 'WhatsApp',
    icon: 'whatsapp',
    searchPlaceholder: 'Search WhatsApp conversations...',
    emptyTitle: 'No WhatsApp conversations',
    emptyText: 'Incoming WhatsApp chats and client enquiries will appear here automatically.',
  },
  CHAT: {
    label: 'Website Chat',
    icon: 'globe',
    searchPlaceholder: 'Search Website conversations...',
    emptyTitle: 'No Website conversations',
    emptyText: 'Visitors chatting on your public property portal will show up here.',
  },
  SMS: {
    label: 'SMS',
    icon: 'message-square',
    searchPlaceholder: 'Search SMS conversations...',
    emptyTitle: 'No SMS conversations',
    emptyText: 'Lead के SMS action से बातचीत खोलें। केवल configured business SIM का trail यहाँ दिखेगा।',
  },
  EMAIL: {
    label: 'Gmail',
    icon: 'mail',
    searchPlaceholder: 'Search Gmail conversations...',
    emptyTitle: 'No Gmail conversations',
    emptyText: 'Lead के Email action से बातचीत खोलें और Gmail sync करें।',
  },
}

export const CHANNEL_OPTIONS = Object.entries(CHANNELS).map(([value, { label }]) => ({
  value: value as Channel,
  label,
}))
