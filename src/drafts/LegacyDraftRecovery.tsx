import { Button } from '@/ui'
import { LEGACY_DRAFT_REVIEW } from './store'

/** Offered beside the message that an older draft of unknown ownership is being kept. */
export function LegacyDraftRecovery({ error, onStart }: { error?: string | null; onStart: () => void }) {
  if (error !== LEGACY_DRAFT_REVIEW) return null
  return <Button variant="secondary" title="Start a separate draft" onPress={onStart} />
}
