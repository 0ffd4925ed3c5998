import { type FollowUpType, inventoryDate, type LeadSource, type LeadStage } from '@/domain'
import type { FollowUp, Lead, Visit } from './leads'

/* Three months of leads and a full working day, dated from the day on which the server starts. */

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

/** A time of day in India, so that nobody is called at night, whenever the server starts. */
export const atClock = (clock: string, inDays = 0): string =>
  new Date(`${inventoryDate(Date.now() + inDays * DAY)}T${clock}:00+05:30`).toISOString()

const TODAY = 0
// What is left over from yesterday is late from the first hour of the day.
const YESTERDAY = -1

const followUps: [lead: number, type: FollowUpType, day: number, clock: string, note: string | null][] = [
  [
    4,
    'CALL',
    YESTERDAY,
    '17:40',
    'Wants the ground floor only. Ask whether the first floor with a lift would do.',
  ],
  [2, 'WHATSAPP', TODAY, '10:15', 'Send the three photos of the kitchen'],
  [9, 'CALL', TODAY, '12:30', null],
  [7, 'MEETING', TODAY, '16:00', 'Token amount and the date of the agreement, at the office'],
  [14, 'EMAIL', TODAY, '20:30', 'Society rules about pets'],
]
const visits: [lead: number, clock: string, address: string][] = [
  [11, '11:30', '114, second floor, Sector 45'],
  [8, '17:45', 'C-27, Sushant Lok 1'],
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
      ([lead, type, day, clock, note], index): FollowUp => ({
        ...task(leads[lead]!),
        id: `follow-up-${101 + index}`,
        type,
        dueAt: atClock(clock, day),
        note,
        status: 'PENDING',
        completedAt: null,
      }),
    ),
    visits: visits.map(
      ([lead, clock, address], index): Visit => ({
        ...task(leads[lead]!),
        id: `visit-${101 + index}`,
        status: 'CONFIRMED',
        scheduledAt: atClock(clock),
        address,
        note: null,
        mode: 'IN_PERSON',
        propertySnapshot: null,
        checkInAt: null,
      }),
    ),
  }
}
