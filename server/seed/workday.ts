import {
  type FollowUpType,
  inventoryDate,
  inventoryDateFilter,
  type LeadSource,
  type LeadStage,
} from '@/domain'
import type { FollowUp, Lead, Visit } from './leads'

/* Three months of leads and a full working day, dated from the moment the server starts. */

const MINUTE = 60_000
const DAY = 1440 * MINUTE

const names = [
  'Kabir Anand',
  'Meher Dhillon',
  'Tanvi Deshpande',
  'Siddharth Rao',
  'Col. Raghav Bhatnagar',
  'Ishita Banerjee',
  'Faizan Qureshi',
  'Radhika Menon',
  'Yash Agarwal',
  'Simran Kaur Ahluwalia',
  'Nikhil Joshi',
  'Dr. Padmini Venkataraman',
  'Aman Sehgal',
  'Rukmini Pillai',
  'Varun Khurana',
  'Sana Mirza',
  'Devendra Rawat',
  'Leela Thomas',
  'Harsh Vardhan',
  'Anjali Mathur',
  'Rehan Sheikh',
  'Komal Tyagi',
  'Pranav Iyengar',
  'Bhavna Chopra',
  'Sameer Wadhwa',
  'Gurleen Sodhi',
  'Mohit Dagar',
  'Zoya Ansari',
  'Ashwin Nambiar',
  'Preeti Hooda',
  'Karan Bedi',
  'Nandini Ghosh',
  'Rajat Suri',
  'Shalini Prasad',
  'Vivek Yadav',
  'Tara Fernandes',
  'Omkar Patil',
  'Jyoti Sangwan',
  'Arnav Kohli',
  'Madhuri Reddy',
]

// The newest come first: an inquiry starts at the left and, weeks later, has come as far as the right.
const stages: LeadStage[][] = [
  ['NEW', 'NEW', 'CONTACTED', 'NEW', 'FOLLOW_UP'],
  ['CONTACTED', 'FOLLOW_UP', 'INTERESTED', 'PHOTOS_SHARED', 'SITE_VISIT'],
  ['WON', 'SHORTLISTED', 'NEGOTIATION', 'NOT_INTERESTED', 'SITE_VISIT'],
  ['WON', 'LOST', 'NEGOTIATION', 'WON', 'LOST'],
]
const sources: LeadSource[] = [
  'WEBSITE',
  'WHATSAPP',
  'REFERRAL',
  'WEBSITE',
  'CALL',
  'MICROSITE',
  'WHATSAPP',
  'WALK_IN',
]
const agents = ['u-priya', 'u-imran', 'u-priya', 'u-farah', 'u-deepak', null]

const pick = <T>(list: readonly T[], index: number): T => list[index % list.length]!

/** Minutes from now, but never on another day in India, and at a time that people agree on. */
function today(minutes: number): string {
  const day = inventoryDate(Date.now())
  const wanted = Math.round((Date.now() + minutes * MINUTE) / (5 * MINUTE)) * 5 * MINUTE
  const first = Date.parse(inventoryDateFilter(day))
  const last = Date.parse(inventoryDateFilter(day, true)) - 5 * MINUTE + 1
  return new Date(Math.min(Math.max(wanted, first), last)).toISOString()
}

const followUps: [lead: number, type: FollowUpType, minutes: number, note: string | null][] = [
  [4, 'CALL', -95, 'Wants the ground floor only. Ask whether the first floor with a lift would do.'],
  [2, 'WHATSAPP', -20, 'Send the three photos of the kitchen'],
  [9, 'CALL', 40, null],
  [7, 'MEETING', 130, 'Token amount and the date of the agreement, at the office'],
  [14, 'EMAIL', 215, 'Society rules about pets'],
]
const visits: [lead: number, minutes: number, address: string][] = [
  [11, 75, '114, second floor, Sector 45'],
  [8, 190, 'C-27, Sushant Lok 1'],
]

export function seedWorkday() {
  const now = Date.now()
  const leads: Lead[] = names.map((name, index) => {
    const createdAt = new Date(
      now - (index * index * DAY) / 18 - pick([40, 9000, 400, 5000, 2600], index) * MINUTE,
    ).toISOString()
    return {
      id: `lead-${101 + index}`,
      firmId: 'firm-aravali',
      reference: `L-${1100 + index}`,
      name,
      phone: `+9198${String(73_110_400 + index * 61_817)}`,
      alternatePhone: null,
      email: null,
      source: pick(sources, index * 3),
      stage: pick(pick(stages, Math.floor(index / 10)), index),
      temperature: pick(['HOT', 'WARM', 'WARM', 'COLD'], index),
      notes: null,
      assignedToId: pick(agents, index),
      createdAt,
      lastActivityAt: createdAt,
    }
  })
  const task = (lead: Lead) => ({
    firmId: lead.firmId,
    leadId: lead.id,
    assignedToId: lead.assignedToId,
    updatedAt: lead.createdAt,
  })
  return {
    leads,
    followUps: followUps.map(
      ([lead, type, minutes, note], index): FollowUp => ({
        ...task(leads[lead]!),
        id: `follow-up-${101 + index}`,
        type,
        dueAt: today(minutes),
        note,
        status: 'PENDING',
        completedAt: null,
      }),
    ),
    visits: visits.map(
      ([lead, minutes, address], index): Visit => ({
        ...task(leads[lead]!),
        id: `visit-${101 + index}`,
        status: 'CONFIRMED',
        scheduledAt: today(minutes),
        address,
        note: null,
        mode: 'IN_PERSON',
        propertySnapshot: null,
        checkInAt: null,
      }),
    ),
  }
}

export interface AgentKyc {
  userId: string
  status: 'VERIFIED' | 'PENDING' | 'REJECTED'
  reviewNote?: string
}

/** Who is missing here has not sent anything yet. */
export const seedAgentKyc = (): AgentKyc[] => [
  { userId: 'u-priya', status: 'VERIFIED' },
  { userId: 'u-deepak', status: 'PENDING' },
  { userId: 'u-imran', status: 'REJECTED', reviewNote: 'The PAN photo is blurred' },
  { userId: 'u-ananya', status: 'VERIFIED' },
]
