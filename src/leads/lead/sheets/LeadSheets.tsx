import type { Dispatch, SetStateAction } from 'react'
import type { LeadStage, LeadStageInput } from '@/domain'
import type { Lead } from '../../records'
import type { LeadRights } from '../leadRights'
import { CallSheet } from './CallSheet'
import { EditLeadContact } from './EditLeadContact'
import { FollowUpSheet, type FollowUpSuggestion } from './FollowUpSheet'
import { NoteSheet } from './NoteSheet'
import { LostSheet, NotInterestedSheet } from './ReasonSheets'

export type LeadSheet = 'contact' | 'note' | 'call' | 'followUp' | 'lost' | 'notInterested'

type LeadSheetsProps = {
  lead: Lead
  rights: LeadRights
  /** The open sheet. */
  sheet: LeadSheet | null
  setSheet: Dispatch<SetStateAction<LeadSheet | null>>
  /** See `FollowUpSheet`. */
  advanceFrom: LeadStage | null
  suggestion: FollowUpSuggestion | null
  onFollowUpClosed: () => void
  onChangeStage: (change: LeadStageInput) => void
}

/** The sheets of a lead's page, of which one is open at a time. */
export function LeadSheets({
  lead,
  rights,
  sheet,
  setSheet,
  advanceFrom,
  suggestion,
  onFollowUpClosed,
  onChangeStage,
}: LeadSheetsProps) {
  // A late response closes only its own sheet, not one opened since.
  const close = (closing: LeadSheet) => setSheet((open) => (open === closing ? null : open))
  return (
    <>
      {sheet === 'contact' && rights.editContact ? (
        <EditLeadContact lead={lead} onClose={() => close('contact')} />
      ) : null}
      <NoteSheet open={sheet === 'note'} onClose={() => close('note')} leadId={lead.id} />
      <CallSheet
        open={sheet === 'call'}
        onClose={() => close('call')}
        lead={lead}
        // `CallSheet` has closed itself by now. A sheet that the user has opened since stays.
        onFollowUp={() => setSheet((open) => open ?? (rights.schedule ? 'followUp' : null))}
      />
      <FollowUpSheet
        // A suggestion remounts the sheet. Otherwise, an earlier follow-up that is still being saved would close it.
        key={suggestion ? 'suggested' : 'own'}
        open={sheet === 'followUp' && rights.schedule}
        onClose={() => {
          onFollowUpClosed()
          close('followUp')
        }}
        lead={lead}
        advanceFrom={advanceFrom}
        suggestion={suggestion}
      />
      <LostSheet
        open={sheet === 'lost'}
        onClose={() => close('lost')}
        onSave={(lostReason) => {
          close('lost')
          onChangeStage({ stage: 'LOST', lostReason })
        }}
      />
      <NotInterestedSheet
        open={sheet === 'notInterested'}
        onClose={() => close('notInterested')}
        onSave={(reason) => {
          close('notInterested')
          onChangeStage({ stage: 'NOT_INTERESTED', ...(reason && { lostReason: reason }) })
        }}
      />
    </>
  )
}
