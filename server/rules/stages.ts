import { LEAD_STAGE_LABELS, type LeadStage, labelOf } from '@/domain'
import { newId } from '../clock'
import type { Server } from '../context'
import { newDeal } from '../seed/deals'
import type { Lead } from '../seed/leadRecords'
import type { World } from '../state'
import { demandOf, record } from './leads'
import { startTenancy } from './tenancies'

/** A won lead has a deal. It is open again while the lead is not won after all, and nothing was collected. */
function settleDeal(world: World, lead: Lead) {
  const deal = world.deals.find(({ leadId, status }) => leadId === lead.id && status !== 'CANCELLED')
  if (lead.stage === 'WON') {
    const listing = world.listings.find(({ id }) => id === lead.listingId)
    if (listing && deal?.status !== 'CLOSED') startTenancy(world, lead, listing)
    if (!deal)
      world.deals.unshift({
        ...newDeal({ ...lead, requirement: demandOf(world, lead) }, listing),
        id: newId(),
      })
    else if (deal.status === 'OPEN')
      Object.assign(deal, { status: 'CLOSED', closedAt: new Date().toISOString() })
  } else if (deal?.status === 'CLOSED' && !deal.commissionReceived)
    Object.assign(deal, { status: 'OPEN', closedAt: null })
}

/** The customer's enquiries follow what became of the lead. */
function answerEnquiries(world: World, { id, stage }: Lead) {
  const isOver = stage === 'WON' || stage === 'LOST'
  for (const enquiry of world.enquiries)
    if (enquiry.leadId === id && enquiry.status !== 'CLOSED') enquiry.status = isOver ? 'CLOSED' : 'RESPONDED'
}

/** Takes a lead to another stage, with all that hangs on it, whatever brought it there. */
export function setStage(
  { world }: Server,
  lead: Lead,
  userId: string | null,
  stage: LeadStage,
  lostReason: string | null = null,
) {
  const content = `${labelOf(LEAD_STAGE_LABELS, lead.stage)} → ${labelOf(LEAD_STAGE_LABELS, stage)}`
  Object.assign(lead, { stage, lostReason })
  settleDeal(world, lead)
  answerEnquiries(world, lead)
  record(world, lead, userId, {
    type: 'STAGE_CHANGE',
    content: [content, lostReason].filter(Boolean).join(' · '),
  })
}
