import { api, QUICK_CALL_MS } from '@/session/client'
import type { ShiftStatusReply } from './shiftState'

/** The header names whole seconds only. */
const EXACT_TO_MS = 2_000

/** By how much the server's clock is ahead of the phone's, which may be set to anything. */
let lead = 0

/** Now, by the clock that the times of a shift are taken from. */
export const serverNow = (): number => Date.now() + lead

/** The signed-in person's shift as the server has it. */
export async function askShiftStatus(limitMs = QUICK_CALL_MS): Promise<ShiftStatusReply> {
  const askedAt = Date.now()
  const reply = await api<ShiftStatusReply | null>('/time-logging/status', {
    limitMs,
    onHeaders(headers) {
      const measured = Date.parse(headers.get('Date') ?? '') - Date.now()
      // A clock that jumped with every answer would be worse than one that is a second late.
      if (Math.abs(measured - lead) > EXACT_TO_MS + Date.now() - askedAt) lead = measured
    },
  })
  // "No shift" ends the recording: only the server may say it.
  if (!reply?.activeShift && !reply?.todaySummary) throw new Error('This was not the server.')
  return reply
}
