import type { Campaign as CampaignReply } from '@/messaging/campaigns/campaign'
import { daysAgo } from '../clock'

export type Campaign = Pick<CampaignReply, 'id' | 'name' | 'status' | 'channel' | 'createdAt'> & {
  firmId: string
  recipients: { id: string; name: string; status: 'QUEUED' | 'SENT' | 'FAILED' | 'SKIPPED' }[]
}

const NAMES = ['Shreya Kulkarni', 'Mohd. Faizan Qureshi', 'अंजली श्रीवास्तव', 'Gaurav Saxena', 'R. Venkataraman']

/** The simulated result for a recipient: some can't be reached, and some have opted out. */
export function resultFor(index: number): Campaign['recipients'][number]['status'] {
  if (index % 17 === 4) return 'FAILED'
  return index % 11 === 7 ? 'SKIPPED' : 'SENT'
}

/** Sample recipients. The campaign hasn't reached the last `queuedCount` of them yet. */
const makeRecipients = (count: number, queuedCount = 0): Campaign['recipients'] =>
  Array.from({ length: count }, (_, index) => ({
    id: `recipient-${index + 1}`,
    name: NAMES[index % NAMES.length]!,
    status: index >= count - queuedCount ? 'QUEUED' : resultFor(index),
  }))

/** Campaigns: messages to all leads that match a filter. */
export const seedCampaigns = () => {
  const firmId = 'firm-aravali'
  const campaigns: Campaign[] = [
    {
      id: 'campaign-1',
      name: 'Sector 65: new 3 BHK homes',
      status: 'DRAFT',
      channel: 'WHATSAPP',
      firmId,
      createdAt: daysAgo(0.1),
      recipients: makeRecipients(24, 24),
    },
    {
      id: 'campaign-2',
      name: 'दीपावली की शुभकामनाएँ',
      status: 'DONE',
      channel: 'BOTH',
      firmId,
      createdAt: daysAgo(6),
      recipients: makeRecipients(120),
    },
    {
      id: 'campaign-3',
      name: 'Owners who asked about selling before the circle rates change in April',
      status: 'CANCELLED',
      channel: 'EMAIL',
      firmId,
      createdAt: daysAgo(41),
      recipients: makeRecipients(38, 21),
    },
  ]
  return { campaigns }
}
