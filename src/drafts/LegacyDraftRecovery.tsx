import { useT } from '@/i18n/runtime'
import { Button } from '@/ui'
import { LEGACY_DRAFT_REVIEW } from './store'

/** Offered beside the message that an older draft of unknown ownership is being kept. */
export function LegacyDraftRecovery({ error, onStart }: { error?: string | null; onStart: () => void }) {
  const t = useT()
  // Screens may hold the message as it was translated for them.
  if (error !== LEGACY_DRAFT_REVIEW && error !== t(LEGACY_DRAFT_REVIEW)) return null
  return <Button variant="secondary" title="Start a separate draft" onPress={onStart} />
}
