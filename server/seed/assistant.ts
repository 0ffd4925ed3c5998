import type { Lead } from './leadRecords'

/** A change that the assistant has proposed to somebody. */
interface ProposedLead extends Pick<Lead, 'name' | 'phone'> {
  token: string
  userId: string
}

export const seedAssistant = () => ({ proposedLeads: [] as ProposedLead[] })
