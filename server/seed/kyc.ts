/** What agents and firms have proved about themselves. */
export const seedKyc = () => ({ agentKyc: structuredClone(agentKyc) })

export interface AgentKyc {
  userId: string
  status: 'VERIFIED' | 'PENDING' | 'REJECTED'
  reviewNote?: string
}

/** Who is missing here has not sent anything yet. */
const agentKyc: AgentKyc[] = [
  { userId: 'u-priya', status: 'VERIFIED' },
  { userId: 'u-deepak', status: 'PENDING' },
  { userId: 'u-imran', status: 'REJECTED', reviewNote: 'The PAN photo is blurred' },
  { userId: 'u-ananya', status: 'VERIFIED' },
]
