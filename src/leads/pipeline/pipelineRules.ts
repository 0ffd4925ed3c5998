import { formatPhone, formatPriceShort, LEAD_STAGES, type LeadStage, path, type To } from '@/domain'
import type { PipelineLead } from '../records'

/** Where a card can be moved to: photos are shared from the lead, and only who has seen a home can shortlist it. */
export const movesFor = ({ stage, hasCompletedVisit }: PipelineLead): LeadStage[] =>
  LEAD_STAGES.filter(
    (next) =>
      next !== stage && next !== 'PHOTOS_SHARED' && (next !== 'SHORTLISTED' || hasCompletedVisit === true),
  )

/** Stages that need more than a press, with where on the lead's page they go on. */
const ON_LEAD_PAGE: Partial<Record<LeadStage, '' | `?${string}`>> = {
  SHORTLISTED: '?tab=shortlist',
  WON: '',
  LOST: '',
  NOT_INTERESTED: '',
}

/** The page on which a move is made; nothing for a stage that can be set at once. */
export function pageForMove({ id }: Pick<PipelineLead, 'id'>, stage: LeadStage): To | undefined {
  const place = ON_LEAD_PAGE[stage]
  return place === undefined ? undefined : `${path`/lead/${id}`}${place}`
}

/** What the client looks for, in a line. */
export function cardCaption({ requirement, listing, reference, phone }: PipelineLead): string {
  const facts = [
    requirement?.bedrooms?.length && `${requirement.bedrooms.join('/')} BHK`,
    requirement?.maxBudget && `≤ ${formatPriceShort(requirement.maxBudget)}`,
    listing?.title,
    reference,
  ]
  return facts.filter(Boolean).join(' · ') || formatPhone(phone)
}
