import { useDebounced } from '@/ui'
import { isDueDate } from './moneyRules'

/** What a field for a typed day says, once somebody pauses at a text that is no day. */
export function useDayProblem(typed: string): string | null {
  const isPause = useDebounced(typed, 1000) === typed
  return isPause && !isDueDate(typed) ? 'Use a valid date in YYYY-MM-DD format' : null
}
