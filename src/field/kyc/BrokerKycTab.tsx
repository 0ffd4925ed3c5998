import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { useAuth } from '@/session/auth'
import { useConfig } from '@/session/config'
import { AgentKycScreen } from './AgentKycScreen'
import { BrokerAdminKycManagement } from './BrokerAdminKycManagement'
import { mayReviewKyc } from './reviewRules'

/** One's own papers, or those of the team for who reviews them; a sub-broker admin goes between the two. */
export function BrokerKycTab() {
  const { member, view } = useLocalSearchParams<{ member?: string; view?: string }>()
  const { user } = useAuth()
  const { modules } = useConfig()
  const [showTeam, setShowTeam] = useState(false)
  // Whom a link has led to a member stays with the team once that member is let go.
  if (member && !showTeam) setShowTeam(true)
  if (!mayReviewKyc(user, modules)) return <AgentKycScreen />

  const isFree = user?.role === 'SUB_BROKER_ADMIN' && !member && view !== 'firm'
  if (isFree && !showTeam) return <AgentKycScreen onOpenTeam={() => setShowTeam(true)} />
  return <BrokerAdminKycManagement onOpenMine={isFree ? () => setShowTeam(false) : undefined} />
}
