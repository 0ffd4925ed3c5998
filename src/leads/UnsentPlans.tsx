import { navigate } from '@/device/navigation'
import { path, weekdayAndTime, written } from '@/domain'
import { useWaiting } from '@/drafts/useWaiting'
import { Unsent } from './lead/Unsent'
import type { FollowUp, SiteVisit } from './records'

const HOURS = 4 * 3_600_000

/**
 * The follow-ups or visits that were planned on this phone and a list of them doesn't have yet, the earliest first. One
 * that has arrived since the list was fetched is among them: where the line is slow, or gone again, it would be in
 * neither, and somebody would wait for a broker in vain.
 */
export const useUnsentPlans = (
  kind: 'FOLLOW_UP_CREATE' | 'SITE_VISIT_CREATE',
  list: readonly { id: string }[] | null | undefined,
  listedAt: number,
) =>
  useWaiting([kind], null, HOURS)
    .filter(
      ({ state, server_id, updated_at }) =>
        state !== 'SYNCED' || (updated_at > listedAt && !list?.some(({ id }) => id === server_id)),
    )
    .map(({ id, draft_key, state, error, values, form }) => {
      const { dueAt, scheduledAt, note, address }: Partial<FollowUp & SiteVisit> = values
      return {
        id,
        leadId: draft_key,
        name: form && written(JSON.parse(form).leadName),
        at: dueAt ?? scheduledAt ?? '',
        text: state === 'FAILED' && error ? error : written(note ?? address),
        isSent: state === 'SYNCED',
      }
    })
    .sort((one, other) => one.at.localeCompare(other.at))

/** They stand above their list, so that the day's route is whole. */
export const UnsentPlans = ({ plans }: { plans: ReturnType<typeof useUnsentPlans> }) =>
  plans.map(({ id, leadId, name, at, text, isSent }) => (
    <Unsent
      key={id}
      icon="alarm-clock"
      title={name || 'Lead'}
      text={[weekdayAndTime(at), text].filter(Boolean).join(' · ')}
      isSent={isSent}
      onPress={() => navigate(path`/lead/${leadId}`)}
    />
  ))
