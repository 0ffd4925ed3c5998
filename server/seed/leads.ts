import type {
  BrokerRequirement,
  FollowUpStatus,
  FollowUpType,
  LeadSource,
  LeadStage,
  LeadTemperature,
  VisitPropertySnapshot,
  VisitStatus,
} from '@/domain'
import { atClock, seedWorkday } from './workday'

export interface Lead {
  id: string
  firmId: string
  reference: string
  name: string
  phone: string
  alternatePhone: string | null
  email: string | null
  source: LeadSource
  stage: LeadStage
  temperature: LeadTemperature | null
  notes: string | null
  assignedToId: string | null
  createdAt: string
  lastActivityAt: string
}

export interface FollowUp {
  id: string
  firmId: string
  leadId: string
  type: FollowUpType
  dueAt: string
  note: string | null
  status: FollowUpStatus
  assignedToId: string | null
  completedAt: string | null
  updatedAt: string
}

export interface Visit {
  id: string
  firmId: string
  leadId: string
  status: VisitStatus
  scheduledAt: string
  address: string | null
  note: string | null
  mode: 'IN_PERSON' | 'VIDEO'
  propertySnapshot: VisitPropertySnapshot | null
  checkInAt: string | null
  assignedToId: string | null
  updatedAt: string
}

export type Requirement = BrokerRequirement & {
  firmId: string
  revision: number
  createdAt: string
  updatedAt: string
}

const DAY = 86_400_000
const at = (days: number) => new Date(Date.now() + days * DAY).toISOString()

const people: [id: string, firmId: string, name: string, stage: LeadStage, assignedToId: string | null][] = [
  ['lead-1', 'firm-aravali', 'Manish Arora', 'NEW', 'u-priya'],
  ['lead-2', 'firm-aravali', 'Shreya Kulkarni', 'CONTACTED', 'u-priya'],
  ['lead-3', 'firm-aravali', 'Gaurav Saxena', 'SITE_VISIT', 'u-rohan'],
  ['lead-4', 'firm-neem', 'Pooja Rawat', 'NEW', 'u-ananya'],
]

export function seedLeads() {
  const leads: Lead[] = people.map(([id, firmId, name, stage, assignedToId], index) => ({
    id,
    firmId,
    reference: `L-${1040 + index}`,
    name,
    phone: `+9198110${72_400 + index * 113}`,
    alternatePhone: null,
    email: null,
    source: 'MANUAL',
    stage,
    temperature: index % 2 ? 'WARM' : 'HOT',
    notes: null,
    assignedToId,
    createdAt: at(-9 + index),
    lastActivityAt: at(-2),
  }))
  const followUps: FollowUp[] = [
    {
      id: 'follow-up-1',
      firmId: 'firm-aravali',
      leadId: 'lead-2',
      type: 'CALL',
      dueAt: atClock('11:00', 1),
      note: 'Ask about the school bus route',
      status: 'PENDING',
      assignedToId: 'u-priya',
      completedAt: null,
      updatedAt: at(-1),
    },
    {
      id: 'follow-up-2',
      firmId: 'firm-neem',
      leadId: 'lead-4',
      type: 'CALL',
      dueAt: atClock('18:15'),
      note: 'Tell the new rent for the second floor',
      status: 'PENDING',
      assignedToId: 'u-ananya',
      completedAt: null,
      updatedAt: at(-1),
    },
  ]
  const visits: Visit[] = [
    {
      id: 'visit-1',
      firmId: 'firm-aravali',
      leadId: 'lead-3',
      status: 'SCHEDULED',
      scheduledAt: atClock('16:30', 2),
      address: 'Gate 2, Sector 45',
      note: null,
      mode: 'IN_PERSON',
      propertySnapshot: null,
      checkInAt: null,
      assignedToId: 'u-rohan',
      updatedAt: at(-1),
    },
  ]
  const requirements: Requirement[] = [
    {
      id: 'requirement-1',
      firmId: 'firm-aravali',
      revision: 1,
      intent: 'DEMAND',
      title: 'Family of four near a school',
      leadId: 'lead-2',
      contactName: 'Shreya Kulkarni',
      purpose: 'RENT',
      propertyTypes: [],
      localityNames: ['Sector 45', 'Sushant Lok 1'],
      minBudget: 30_000,
      maxBudget: 45_000,
      bedrooms: [3],
      status: 'OPEN',
      createdAt: at(-6),
      updatedAt: at(-6),
    },
  ]
  const day = seedWorkday()
  return {
    leads: [...leads, ...day.leads],
    followUps: [...followUps, ...day.followUps],
    visits: [...visits, ...day.visits],
    requirements,
  }
}
