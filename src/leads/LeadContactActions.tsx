import { canUseBrokerChat } from '@/domain'
import { openLeadInbox } from '@/drafts/inboxDrafts'
import { useAuth } from '@/session/auth'
import { Chip, Row } from '@/ui'
import type { LeadContact } from './records'

type LeadContactActionsProps = { lead: Pick<LeadContact, 'id' | 'phone' | 'email'> }

/** Goes on with a lead's conversation in the inbox, over whatever way there is to reach the lead. */
export function LeadContactActions({ lead: { id, phone, email } }: LeadContactActionsProps) {
  const { user } = useAuth()
  if (!canUseBrokerChat(user) || !(phone || email)) return null
  return (
    <Row wrap>
      {phone ? (
        <>
          <Chip label="WhatsApp" icon="message-circle" onPress={() => void openLeadInbox(id)} />
          <Chip label="SMS" icon="message-square" onPress={() => void openLeadInbox(id, null, 'SMS')} />
        </>
      ) : null}
      {email ? (
        <Chip label="Email" icon="mail" onPress={() => void openLeadInbox(id, null, 'EMAIL')} />
      ) : null}
    </Row>
  )
}
